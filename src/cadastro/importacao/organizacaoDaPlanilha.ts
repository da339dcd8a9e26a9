/*
 * Matches the company, position and department names of an import to what is already registered,
 * and adds what is lacking without repeating it. Companies are created at once through
 * criarPeloNome, whereas new positions and departments only pile up in memory while the rows are
 * read. guardarOrganizacao then merges those into the config/dp document, so it has to run after
 * the rows have gone through cargoDe, setorDe or lembrar.
 */
import { criarPeloNome } from '@/data/gravacao/criarPeloNome'
import { setItem } from '@/data/gravacao/itens'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { refazerSeMudou } from '@/data/gravacao/refazerSeMudou'
import { compararTexto, paraComparar } from '@/data/texto/basico'
import { procurarCargo } from '../cargos'
import { nomeDeSetor } from '../organizacao/listaDeSetores'
import type { ParametrosDoDp } from '../parametros'
import type { Cargo, Empresa } from '../tipos'
import { normalizarNome } from './faxinaCadastro'

/** O id da empresa com esse nome: a que não existe é criada uma vez só, ou fica por achar. */
export function lerEmpresas(empresas: readonly Empresa[]) {
  // Holds promises and not ids, so that two rows asking for the same new company share one
  // creation even before it finishes. When two companies have a key in common, the first in the
  // list keeps it.
  const porNome = new Map<string, Promise<string>>()
  for (const { id, nome, nomeFantasia, apelido, cnpj } of empresas)
    for (const chave of [nome, nomeFantasia, apelido, cnpj].map(paraComparar))
      if (chave && !porNome.has(chave)) porNome.set(chave, Promise.resolve(id))
  // Undefined means that no company has this name; nothing is created on this path.
  const achar = (nome: string): Promise<string> | undefined => porNome.get(paraComparar(nome))
  const acharOuCriar = (nome: string): Promise<string> => {
    const achada = achar(nome) ?? criarPeloNome('empresas', { nome: nome.trim().toLocaleUpperCase('pt-BR'), cnpj: '' })
    // Must be set before anything is awaited, or a second row could start another creation.
    porNome.set(paraComparar(nome), achada)
    return achada
  }
  return { achar, acharOuCriar }
}

export type ListasDaOrganizacao = Pick<ParametrosDoDp, 'cargos' | 'departamentos'>

/** Os setores e cargos da empresa e os que a planilha traz a mais: uma linha já acha o que a anterior criou. */
export function lerOrganizacao({ cargos, departamentos = [] }: ListasDaOrganizacao) {
  const daLista = procurarCargo(cargos)
  const setores = new Map(departamentos.map(setor => [normalizarNome(setor), setor]))
  // cargoDe pushes into this same array, and setorDe into setoresNovos, so whoever holds the
  // returned lists sees them grow.
  const cargosNovos: Cargo[] = []
  let dosNovos = procurarCargo(cargosNovos)
  const setoresNovos: string[] = []
  const cargoDe = (nome: string): Cargo => {
    const achado = daLista(nome) ?? dosNovos(nome)
    if (achado) return achado
    const novo: Cargo = { nome, ativo: true }
    cargosNovos.push(novo)
    // The search is built again after each push so that the next row with this name finds the new
    // position.
    dosNovos = procurarCargo(cargosNovos)
    return novo
  }
  const setorDe = (nome: string): string => {
    const achado = setores.get(normalizarNome(nome))
    if (achado) return achado
    const novo = nomeDeSetor(nome)
    setores.set(normalizarNome(novo), novo)
    setoresNovos.push(novo)
    return novo
  }
  const lembrar = (cargo: string | undefined, setor: string | undefined): void => {
    if (cargo) cargoDe(cargo)
    if (setor) setorDe(setor)
  }
  return { cargosNovos, setoresNovos, cargoDe, setorDe, lembrar }
}

/**
 * Junta os novos às listas como estão agora, e não como estavam quando a importação começou: ela leva minutos, e outros
 * trabalham. Devolve os nomes dos cargos que entraram.
 */
export async function guardarOrganizacao(
  aoComecar: ListasDaOrganizacao,
  { cargosNovos, setoresNovos }: Pick<ReturnType<typeof lerOrganizacao>, 'cargosNovos' | 'setoresNovos'>,
): Promise<string[]> {
  if (!cargosNovos.length && !setoresNovos.length) return []
  return refazerSeMudou(async () => {
    const guardadas = (await lerDocumentoAtual('config', 'dp')) as Partial<ListasDaOrganizacao> | null
    // The stored lists win over those from the start, which serve only where the document or one
    // of its fields does not exist.
    const listas: ListasDaOrganizacao = { ...aoComecar, ...guardadas }
    const departamentos = listas.departamentos ?? []
    const existe = procurarCargo(listas.cargos)
    // Someone may have created the same position in the meantime: it is then neither added nor
    // among the returned names.
    const cargos = cargosNovos.filter(({ nome }) => !existe(nome))
    const setores = setoresNovos.filter(setor => !departamentos.includes(setor))
    const comOsSetores = [...new Set([...departamentos, ...setores])].sort()
    const comOsCargos = [...listas.cargos, ...cargos].sort((a, b) => compararTexto(a.nome, b.nome))
    // Only a list that gained something is written; a length of 0 spreads to nothing. trocar
    // receives the value as stored, not the fallback from aoComecar.
    if (cargos.length || setores.length)
      await setItem('config', 'dp', {
        ...(setores.length && { departamentos: trocar(guardadas?.departamentos, comOsSetores) }),
        ...(cargos.length && { cargos: trocar(guardadas?.cargos, comOsCargos) }),
      })
    return cargos.map(({ nome }) => nome)
  })
}
