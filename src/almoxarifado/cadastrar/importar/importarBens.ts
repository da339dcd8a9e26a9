import { gravarEmLote } from '@/data/gravacao/lote'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import type { AutorDoEvento } from '../../bens/montarEvento'
import { registrosDoBemNovo, reservarNumeros } from '../bem/cadastrarBens'
import type { LinhaDaImportacao } from './analisarLinhas'

export interface ResultadoDaImportacao {
  criados: number
  falhas: { linha: string; erro: string }[]
  interrompido: boolean
}

const BENS_POR_GRUPO = 100

interface Pedido {
  linhas: readonly LinhaDaImportacao[]
  arquivo: string
  clienteDoPosto: (postoId: string) => string | null
  autor: AutorDoEvento | null | undefined
  aoAndar: (feitos: number) => void
}

/** Um bem para cada unidade. A série, o IMEI e a plaqueta de uma linha são de um só: do primeiro. */
const unidadesDe = (linha: LinhaDaImportacao): LinhaDaImportacao[] =>
  Array.from({ length: linha.situacao === 'criar' ? linha.quantidade : 0 }, (_, i) =>
    i ? { ...linha, serie: '', imei: '', codigoAntigo: '' } : linha,
  )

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

const mensagem = (erro: unknown): string => (erro instanceof Error && erro.message) || 'falha ao gravar'

export interface Importados extends ResultadoDaImportacao {
  ids: string[]
  /** Por que parou antes do fim; vazio quando foi até ele. */
  motivo: string
}

export async function importarBens({ linhas, arquivo, clienteDoPosto, autor, aoAndar }: Pedido): Promise<Importados> {
  const unidades = linhas.flatMap(unidadesDe)
  const ids: string[] = []
  const falhas: ResultadoDaImportacao['falhas'] = []
  const pronto = (motivo = ''): Importados => ({ ids, criados: ids.length, falhas, motivo, interrompido: !!motivo })
  const soltar = segurarAPagina()
  aoAndar(0)
  try {
    for (let i = 0; i < unidades.length; i += BENS_POR_GRUPO) {
      const grupo = unidades.slice(i, i + BENS_POR_GRUPO)
      const numeros = await reservarNumeros(grupo.length)
      for (const [k, linha] of grupo.entries()) {
        const { destino } = linha
        const { id, itens } = registrosDoBemNovo({
          numero: numeros[k]!,
          dados: dadosDoBem(linha),
          destino,
          clienteId: destino.tipo === 'posto' && destino.id ? clienteDoPosto(destino.id) : null,
          autor,
          observacao: `Importado da planilha ${arquivo} (linha ${linha.numero}).`,
        })
        try {
          await gravarEmLote(itens)
          ids.push(id)
        } catch (erro) {
          falhas.push({ linha: `linha ${linha.numero} — ${linha.categoria}`, erro: mensagem(erro) })
        }
        aoAndar(i + k + 1)
      }
    }
    return pronto()
  } catch (erro) {
    return pronto(mensagem(erro))
  } finally {
    soltar()
  }
}
