/*
 * Registers the accepted rows of the spreadsheet, one asset per unit. Each unit gets an id, and
 * units whose id already exists are left out before numbers are reserved for the rest, which are
 * then saved one by one. The ids, repeats and failures gathered on the way feed both the progress
 * callback and the result, so a run that stops halfway still reports what it did.
 */
import { lerVersoesAnteriores } from '@/data/gravacao/leituraAnterior'
import { gravarEmLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { idDoConteudo } from '@/data/texto/sha256'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import type { AutorDoEvento } from '../../bens/montarEvento'
import { registrosDoBemNovo, reservarNumeros } from '../bem/cadastrarBens'
import type { LinhaDaImportacao, OQueFazerComRepetidos } from './analisarLinhas'
import type { PlanilhaDeBens } from './lerPlanilhaDeBens'

export interface ResultadoDaImportacao {
  criados: number
  falhas: { linha: string; erro: string }[]
  interrompido: boolean
}

/**
 * Each group makes one lookup and at most one reservation: 250 units go as 100, 100 and 50.
 */
const BENS_POR_GRUPO = 100

interface Pedido {
  planilha: Pick<PlanilhaDeBens, 'arquivo' | 'linhas'>
  linhas: readonly LinhaDaImportacao[]
  duplicata: OQueFazerComRepetidos
  clienteDoPosto: (postoId: string) => string | null
  autor: AutorDoEvento | null | undefined
  aoAndar: (feitos: number) => void
}

/** Um bem para cada unidade. A série, o IMEI e a plaqueta de uma linha são de um só: do primeiro. */
const unidadesDe = (linha: LinhaDaImportacao) =>
  Array.from({ length: linha.situacao === 'criar' ? linha.quantidade : 0 }, (_, i) => ({
    linha: i ? { ...linha, serie: '', imei: '', codigoAntigo: '' } : linha,
    unidade: i,
  }))
type Unidade = ReturnType<typeof unidadesDe>[number]

/**
 * O id de cada bem vem do lugar dele na planilha: mandada por dois ao mesmo tempo, ou outra vez depois de uma queda, ela
 * não o cadastra de novo, nem quando ele não tem série que o diga.
 */
async function idsDaPlanilha({ linhas }: Pedido['planilha'], duplicata: OQueFazerComRepetidos) {
  if (duplicata === 'criar') return () => novoDocumento('ativos').id
  const conteudo = await idDoConteudo(linhas)
  // Two equal rows differ by numero, and the units of a row by unidade, from 0. The content covers
  // the whole sheet, so one edited cell gives every unit a new id.
  return ({ linha, unidade }: Unidade) => idDoConteudo(conteudo, linha.numero, unidade)
}

async function quaisExistem(ids: readonly string[]): Promise<ReadonlySet<string>> {
  const lidos = await lerVersoesAnteriores('ativos', ids)
  // Relies on lidos coming back in the order of ids.
  return new Set(ids.filter((_, i) => lidos[i]))
}

const dadosDoBem = (linha: LinhaDaImportacao) => ({
  categoria: linha.categoria,
  marca: linha.marca,
  modelo: linha.modelo,
  serie: linha.serie,
  imei: linha.imei,
  codigoAntigo: linha.codigoAntigo,
  propriedade: 'empresa' as const,
  dataAquisicao: linha.dataAquisicao,
  valorAquisicaoCentavos: linha.valorCentavos,
  notaFiscal: linha.notaFiscal,
  garantiaAte: linha.garantiaAte,
  criticidade: 'B' as const,
  observacoes: linha.observacoes,
  numeroLinha: linha.numeroLinha,
  operadora: linha.operadora,
})

/**
 * Never empty, since pronto takes an empty motivo for a run that reached the end.
 */
const mensagem = (erro: unknown): string => (erro instanceof Error && erro.message) || 'falha ao gravar'

export interface Importados extends ResultadoDaImportacao {
  ids: string[]
  /** Os que já tinham entrado desta mesma planilha. */
  repetidos: number
  /** Por que parou antes do fim; vazio quando foi até ele. */
  motivo: string
}

export async function importarBens(pedido: Pedido): Promise<Importados> {
  const { planilha, linhas, duplicata, clienteDoPosto, autor, aoAndar } = pedido
  const unidades = linhas.flatMap(unidadesDe)
  const ids: string[] = []
  const falhas: ResultadoDaImportacao['falhas'] = []
  let repetidos = 0
  const pronto = (motivo = ''): Importados => ({
    ids,
    criados: ids.length,
    repetidos,
    falhas,
    motivo,
    interrompido: !!motivo,
  })
  const soltar = segurarAPagina()
  // Saved, repeated and failed units all count as done.
  const andar = () => aoAndar(ids.length + repetidos + falhas.length)
  andar()
  try {
    const idDe = await idsDaPlanilha(planilha, duplicata)
    for (let i = 0; i < unidades.length; i += BENS_POR_GRUPO) {
      const grupo = await Promise.all(
        unidades.slice(i, i + BENS_POR_GRUPO).map(async unidade => ({ ...unidade, id: await idDe(unidade) })),
      )
      // Comes before reservarNumeros so that units already in take no new number.
      const jaEntraram = await quaisExistem(grupo.map(({ id }) => id))
      const faltam = grupo.filter(({ id }) => !jaEntraram.has(id))
      repetidos += jaEntraram.size
      if (!faltam.length) continue
      const numeros = await reservarNumeros(faltam.length)
      for (const [k, { id, linha }] of faltam.entries()) {
        const { destino } = linha
        const { itens } = registrosDoBemNovo({
          id,
          numero: numeros[k]!,
          dados: dadosDoBem(linha),
          destino,
          clienteId: destino.tipo === 'posto' && destino.id ? clienteDoPosto(destino.id) : null,
          autor,
          observacao: `Importado da planilha ${planilha.arquivo} (linha ${linha.numero}).`,
        })
        // One batch per asset, so a failed write is noted and the next asset goes on.
        try {
          await gravarEmLote(itens)
          ids.push(id)
        } catch (erro) {
          // Another run may have saved the same id between the lookup and this write; then it is a
          // repeat, not a failure. If this second lookup throws, the outer catch ends the import.
          if ((await quaisExistem([id])).size) repetidos++
          else falhas.push({ linha: `linha ${linha.numero} — ${linha.categoria}`, erro: mensagem(erro) })
        }
        andar()
      }
    }
    return pronto()
  } catch (erro) {
    // Reached when making the ids, looking them up or reserving numbers fails. The assets saved so
    // far stay and are reported, and with 'pular' sending the same sheet again skips them.
    return pronto(mensagem(erro))
  } finally {
    soltar()
  }
}
