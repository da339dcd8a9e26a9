/*
 * Reads the audit entries of a filter page by page, newest first, and turns them into spreadsheet
 * rows. Each page continues after the last document of the one before, has its ids replaced by
 * names, and reports the running total.
 */
import { depoisDe, lerConsulta, limitar, ordenarPor, type Restricao } from '@nuvem/cliente/banco'
import type { DocumentoDaConsulta } from '@nuvem/cliente/referencias'
import type { Ator } from '@/sessao/permissoes/ator'
import { dataHoraBr } from '../calendario/textos'
import type { LinhaDeCsv } from '../csv/csv'
import { consultaDaPessoa } from '../leituras/portao'
import { rotuloDaAcao } from './acoes'
import type { RegistroDeAuditoria } from './mudanca'
import { comNomes } from './nomes'

const linhaDaPlanilha = (r: RegistroDeAuditoria): LinhaDeCsv => ({
  'Data/Hora': dataHoraBr(r.quando),
  Quem: r.quemNome,
  'E-mail': r.quemEmail,
  Ação: rotuloDaAcao(r.acao),
  Módulo: r.setor,
  Registro: r.alvo,
  Descrição: r.resumo,
  Detalhe: r.mudancas.map(({ campo, antes, depois }) => `${campo}: ${antes} -> ${depois}`).join(' | '),
})

const POR_VEZ = 1_000

interface Acompanhamento {
  aoAndar: (lidas: number) => void
  sinal: AbortSignal
}

/** Todas as entradas do filtro, lidas aos poucos: um ano de trilha não cabe numa resposta só. */
export async function lerParaPlanilha(
  ator: Ator,
  restricoes: readonly Restricao[],
  { aoAndar, sinal }: Acompanhamento,
): Promise<LinhaDeCsv[]> {
  const linhas: LinhaDeCsv[] = []
  let ultima: DocumentoDaConsulta | undefined
  do {
    const continuar = ultima ? [depoisDe(ultima)] : []
    const pagina = consultaDaPessoa(
      ator,
      'logs',
      ...restricoes,
      ordenarPor('quando', 'desc'),
      ...continuar,
      limitar(POR_VEZ),
    )
    const { docs } = await lerConsulta(pagina)
    // Checked once the page arrives: a cancelled export throws, and no partial rows are returned.
    sinal.throwIfAborted()
    const registros = await comNomes(docs.map(doc => doc.data<RegistroDeAuditoria & Record<string, never>>()))
    linhas.push(...registros.map(linhaDaPlanilha))
    // Only a full page can have a successor. With 2,500 entries the pages hold 1,000, 1,000 and
    // 500; with exactly 1,000, a second, empty read ends the loop.
    ultima = docs.length === POR_VEZ ? docs.at(-1) : undefined
    aoAndar(linhas.length)
  } while (ultima)
  return linhas
}
