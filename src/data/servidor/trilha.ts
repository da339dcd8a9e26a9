import { caminhoDaColecao, novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID, valorNoCampo } from '@nuvem/comum/consulta'
import { aplicarEscrita, type Escrita } from '@nuvem/comum/escrita'
import { codificar, type Dados, type DadosCrus, decodificar } from '@nuvem/comum/valores'
import type { Mudanca, MudancasDoAmbiente, Perguntas } from '@nuvem/servidor/armazem/porta'
import type { Lote } from '@nuvem/servidor/banco'
import { rastroDoErro } from '@nuvem/servidor/falhas'
import { type Ator, acaoDaMudanca } from '@/sessao/permissoes/ator'
import { linhaDaColecao } from '@/sessao/permissoes/colecoes'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { herancasDosLimites } from '@/sessao/permissoes/limites'
import { agruparPor } from '../empresa/agruparPor'
import type { AcaoDaTrilha, RegistroDeAuditoria } from '../trilha/mudanca'
import { contadaSempre, contaSeEm, ehAuditada, metadeDe, podeCalar, repeteOQueJaSeContou } from '../trilha/oQueSeConta'
import { type AcaoManual, type Feita, montarRegistroDeAuditoria, registroManualDeAuditoria } from '../trilha/registro'

/** A trilha nunca faz falhar a gravação que conta. */
function seDer<T>(oQue: string, montar: () => T): T | null {
  try {
    return montar()
  } catch (erro) {
    console.error(`[trilha] ${oQue} ficou por contar: ${rastroDoErro(erro)}`)
    return null
  }
}

function somar(
  lote: Lote,
  { orgId, noAplicativo }: Pick<Ator, 'orgId' | 'noAplicativo'>,
  montar: () => RegistroDeAuditoria | null,
): void {
  const registro = seDer('o que uma função gravou', montar)
  const onde = noAplicativo && { noAplicativo }
  if (registro) lote.criar(`orgs/${orgId}/logs/${novoId()}`, { ...registro, ...onde, origem: 'servidor' })
}

const comoAutor = ({ uid, nome, email, perfil, role }: Ator) => ({ uid, nome, email: perfil?.email || email, role })
const opcoes = ({ isSuperAdmin, perfil }: Ator) => (isSuperAdmin && !perfil ? { modoSuporte: true } : {})

/** Põe na trilha do ambiente, no mesmo commit, o que o servidor gravou a pedido de alguém. */
export function anotarNaTrilha(lote: Lote, ator: Ator, feita: Feita): void {
  somar(lote, ator, () => montarRegistroDeAuditoria(feita, comoAutor(ator), opcoes(ator)))
}

const O_SISTEMA = { uid: 'sistema', nome: 'Sistema' }

/** O mesmo para o que o servidor mudou por si, sem ninguém pedir. */
export function anotarDaRotina(lote: Lote, orgId: string, feita: Feita): void {
  somar(lote, { orgId }, () => montarRegistroDeAuditoria(feita, O_SISTEMA, { modoSuporte: false }))
}

/** O mesmo para um ato que não muda um registro só. */
export function anotarAcaoNaTrilha(lote: Lote, ator: Ator, acao: AcaoManual): void {
  somar(lote, ator, () => registroManualDeAuditoria(acao, comoAutor(ator), opcoes(ator)))
}

/** O mesmo, quando quem o fez não tem conta aqui, como quem abriu um link. */
export function anotarAcaoDoSistema(lote: Lote, orgId: string, acao: AcaoManual): void {
  somar(lote, { orgId }, () => registroManualDeAuditoria(acao, O_SISTEMA, { modoSuporte: false }))
}

const ACOES: Record<ReturnType<typeof acaoDaMudanca>, AcaoDaTrilha> = {
  inserir: 'criacao',
  editar: 'alteracao',
  excluir: 'exclusao',
}

/** O que uma gravação faz a um registro, e os campos que ela escreve nele. */
interface Mexida extends Mudanca {
  campos: readonly string[]
}

const daPagina = <T>(dados: T): Dados => decodificar<Dados>(structuredClone(dados))

function entradaDa({ colecao, id, antes, depois, campos }: Mexida, ator: Ator): Mudanca[] {
  const registrar = (): Mudanca[] => {
    const deTodos = contadaSempre(colecao)
    const deQueSeFala = deTodos ? Object.keys({ ...antes, ...depois }) : campos
    const ficou =
      depois &&
      Object.fromEntries(deQueSeFala.map(campo => [campo, valorNoCampo({ id, dados: depois }, campo) ?? null]))
    const registro = montarRegistroDeAuditoria(
      {
        acao: ACOES[acaoDaMudanca({ id, antes, depois })],
        colecao,
        docId: id,
        antes: antes && daPagina(antes),
        depois: ficou && daPagina(ficou),
      },
      comoAutor(ator),
      opcoes(ator),
    )
    if (!registro) return []
    // As páginas também escrevem na trilha: é por esta marca, que elas não podem pôr, que se confere para onde vai o dinheiro.
    const dados = codificar({ ...registro, ...(deTodos && { origem: 'servidor' }) }) as DadosCrus
    return [{ colecao: 'logs', id: novoId(), antes: null, depois: dados }]
  }
  return seDer(`${colecao}/${id}`, registrar) ?? []
}

/** O que vale de um dia passado pode não mudar o que o registro diz hoje: conta-se como se pediu. */
function comoSePediu({ colecao, antes, depois }: Mudanca, escritas: readonly Escrita[]): DadosCrus | null {
  const temData = escritas.some(escrita => escrita.op !== 'apagar' && escrita.dados.valeDesde)
  if (!temData || contadaSempre(colecao)) return depois
  return escritas.reduce<DadosCrus | null>((dados, escrita) => aplicarEscrita(dados, escrita, Date.now()), antes)
}

/** Uma metade conta-se com a outra, que pode não vir nesta gravação. */
function* comAOutraMetade(ambiente: string, mexidas: readonly Mexida[]): Perguntas<Mexida[]> {
  const inteiras = new Map<string, Mexida>()
  const metades: Mexida[] = []
  for (const mexida of mexidas)
    if (metadeDe(mexida.colecao)) metades.push(mexida)
    else inteiras.set(`${mexida.colecao}/${mexida.id}`, mexida)
  const sozinhas = metades.filter(({ colecao, id }) => !inteiras.has(`${metadeDe(colecao)}/${id}`))
  for (const colecao of new Set(sozinhas.map(metade => metadeDe(metade.colecao)!))) {
    const ids = sozinhas.flatMap(metade => (metadeDe(metade.colecao) === colecao ? metade.id : []))
    const lidas = yield { colecao: caminhoDaColecao(ambiente, colecao), filtros: [[CAMPO_ID, 'in', ids]], ordem: [] }
    for (const { id, texto } of lidas) {
      const dados: DadosCrus = JSON.parse(texto)
      inteiras.set(`${colecao}/${id}`, { colecao, id, antes: dados, depois: dados, campos: [] })
    }
  }
  for (const { colecao, id, antes, depois, campos } of metades) {
    const chave = `${metadeDe(colecao)}/${id}`
    const outra = inteiras.get(chave)
    if (!outra) continue
    inteiras.set(chave, {
      ...outra,
      antes: outra.antes && { ...antes, ...outra.antes },
      depois: outra.depois && { ...depois, ...outra.depois },
      campos: [...new Set([...outra.campos, ...campos])],
    })
  }
  return [...inteiras.values()]
}

/** Quem nem entra no sistema (o portal, o contador de fora) tem a sua própria história, e não esta. */
const entraNaTrilha = ({ role, isSuperAdmin, perfil }: Ator): boolean => role !== null || isSuperAdmin || !!perfil

/** As coleções de que a página já diz, por palavras suas, o que a gravação muda. */
function contadasPelaPagina(mudancas: readonly Mudanca[]): Set<unknown> {
  const mudados = new Set(mudancas.flatMap(({ colecao, id }) => (colecao === 'logs' ? [] : `${colecao}/${id}`)))
  const diz = ({ colecao, depois }: Mudanca) =>
    colecao === 'logs' && mudados.has(`${depois?.colecao}/${depois?.docId}`) ? [depois?.colecao] : []
  return new Set(mudancas.flatMap(diz))
}

/** Quem troca o registro inteiro não diz os campos que deixa de fora. Os herdados, o servidor torna a pô-los. */
function camposQueSomem({ colecao, antes, depois }: Mudanca): string[] {
  const herdados = linhaDaColecao(colecao) ? herancasDosLimites(colecao as ColecaoConhecida) : []
  return Object.keys(antes ?? {}).filter(
    campo => !Object.hasOwn(depois ?? {}, campo) && !herdados.some(herdado => herdado.campo === campo),
  )
}

/** As entradas do que uma página grava, uma por registro, como se fossem dela: o que mudou vê-se no próprio commit. */
export function* trilhaDaPagina(
  ator: Ator,
  { ambiente, mudancas }: MudancasDoAmbiente,
  escritas: readonly Escrita[],
): Perguntas<Mudanca[]> {
  if (!ambiente) return []
  const porCaminho = agruparPor(escritas, ({ caminho }) => caminho)
  const pedidas = ({ colecao, id }: Mudanca) => porCaminho.get(`${caminhoDaColecao(ambiente, colecao)}/${id}`) ?? []
  const contadas = contadasPelaPagina(mudancas)
  const jaSeConta = (colecao: string) =>
    [colecao, metadeDe(colecao), contaSeEm(colecao)].some(onde => contadas.has(onde))
  const conta = (mudanca: Mudanca): boolean => {
    const { colecao, id, antes, depois } = mudanca
    const acao = ACOES[acaoDaMudanca(mudanca)]
    if ((!antes && !depois) || !ehAuditada(metadeDe(colecao) ?? colecao, ator.role, acao)) return false
    if (contadaSempre(colecao)) return true
    if (jaSeConta(colecao) || !entraNaTrilha(ator) || repeteOQueJaSeContou(colecao, id)) return false
    // O registro que nasce calado fica lá para se ver; o que muda, ou some, já não diz como era.
    return pedidas(mudanca).some(({ conta }) => conta) || (!!antes && !podeCalar(colecao, mudanca))
  }
  const mexidas = mudancas.filter(conta).map(
    (mudanca): Mexida => ({
      ...mudanca,
      depois: comoSePediu(mudanca, pedidas(mudanca)),
      campos: [
        ...new Set([
          ...pedidas(mudanca).flatMap(e => (e.op === 'apagar' ? [] : Object.keys(e.dados))),
          ...camposQueSomem(mudanca),
        ]),
      ],
    }),
  )
  return (yield* comAOutraMetade(ambiente, mexidas)).flatMap(mexida => entradaDa(mexida, ator))
}
