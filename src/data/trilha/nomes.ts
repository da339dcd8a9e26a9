/*
 * Replaces the ids written in audit entries with the names of the records they point to. The same
 * walk over the entries runs twice: the first pass only gathers the ids, then each collection is
 * read once, and the second pass writes the names found.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { lerComValores } from '../leituras/umaVez'
import { alvoDoRegistro } from './alvo'
import type { RegistroDeAuditoria } from './mudanca'

/** Os campos que guardam o id de um registro, pelo rótulo com que estão escritos na trilha. */
const COLECOES: Readonly<Record<string, string>> = {
  colaborador: 'funcionarios',
  posto: 'postos',
  empresa: 'empresas',
  cliente: 'clientes',
  contrato: 'contratos',
  'centro de custo': 'centros_custo',
  'conta bancária': 'contas_financeiras',
  grupos: 'grupos',
}
/**
 * Matches a label at the start or after ': ' or '; ', then its ids up to a semicolon or dash. In
 * 'Cobertura: Colaborador: f1; Hora: 07:00' it captures 'f1'; an empty value, '—', never matches.
 */
const CITADOS = new RegExp(`((?:^|[:;] )(${Object.keys(COLECOES).join('|')}): )([^;—]+)`, 'gi')

type NomeDe = (colecao: string, id: string) => string | undefined

/**
 * The label is put in front so that a bare 'p1' under 'Posto' matches like a nested one, then cut
 * off with its two separator characters.
 */
function trocarIds(rotulo: string, texto: string, nomeDe: NomeDe): string {
  const comRotulo = `${rotulo}: ${texto}`.replace(CITADOS, (_, antes: string, qual: string, ids: string) => {
    const nomes = ids.split(', ').map(id => nomeDe(COLECOES[qual.toLowerCase()]!, id) ?? id)
    return antes + nomes.join(', ')
  })
  return comRotulo.slice(rotulo.length + 2)
}

function nomear<T extends RegistroDeAuditoria>(entrada: T, nomeDe: NomeDe): T {
  const { alvo, docId, funcionarioId, resumo } = entrada
  // Only a target that is still the bare id is replaced.
  const dono = alvo === docId && funcionarioId ? nomeDe('funcionarios', funcionarioId) : undefined
  return {
    ...entrada,
    ...(dono && { alvo: dono, resumo: resumo.replace(`"${docId}"`, `"${dono}"`) }),
    mudancas: entrada.mudancas.map(({ campo, antes, depois }) => ({
      campo,
      antes: trocarIds(campo, antes, nomeDe),
      depois: trocarIds(campo, depois, nomeDe),
    })),
  }
}

/** As entradas com o nome das pessoas e dos lugares no lugar do id. Quem já não existe fica com ele. */
export async function comNomes<T extends RegistroDeAuditoria>(entradas: readonly T[]): Promise<T[]> {
  const pedidos = new Map<string, Set<string>>()
  for (const entrada of entradas)
    nomear(entrada, (colecao, id) => {
      pedidos.set(colecao, (pedidos.get(colecao) ?? new Set()).add(id))
      return undefined
    })
  const nomes = new Map<string, string>()
  const lerNomes = async ([colecao, ids]: [string, Set<string>]) => {
    for (const registro of await lerComValores<{ id: string }>(colecao, CAMPO_ID, ids))
      nomes.set(`${colecao}/${registro.id}`, alvoDoRegistro(colecao, registro, registro.id))
  }
  const avisar = (erro: unknown) => console.warn('[trilha] nomes não lidos', erro)
  // A failed read is caught per collection, so its ids stay while the others get names.
  await Promise.all([...pedidos].map(pedido => lerNomes(pedido).catch(avisar)))
  return entradas.map(entrada => nomear(entrada, (colecao, id) => nomes.get(`${colecao}/${id}`)))
}
