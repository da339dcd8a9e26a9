import { normalizarCompetencia } from '../fatura/leitura'
import type { PedidoDeEmissao, ResultadoDaEmissao } from './tipos'

export const TAMANHO_DO_LOTE_DE_EMISSAO = 10
export const PREVISTAS_POR_PERGUNTA = 50

export const emissaoDeuCerto = ({ estado }: Pick<ResultadoDaEmissao, 'estado'>): boolean =>
  estado === 'emitida' || estado === 'criada'

export const faturaDoResultado = ({ faturaId, numero }: Pick<ResultadoDaEmissao, 'faturaId' | 'numero'>) =>
  faturaId ? { id: faturaId, numero } : undefined

export function chaveDoItemDeEmissao(item: PedidoDeEmissao): string {
  if (item.tipo === 'prevista') return `fatura:${item.faturaId}`
  if (item.tipo === 'contrato') return `contrato:${item.contratoId}:${normalizarCompetencia(item.competencia)}`
  const mes = normalizarCompetencia(item.corpo?.competencia)
  return item.tipo === 'medicao'
    ? `medicao:${item.medicaoId}:${mes}`
    : `avulsa:${item.corpo.contratoId || 'sem-contrato'}:${mes}`
}

export const semFatura = (chave: string, estado: ResultadoDaEmissao['estado'], texto: string): ResultadoDaEmissao => ({
  chave,
  estado,
  texto,
  faturaId: null,
  numero: null,
  achados: [],
})

export const falhaDoItem = (item: PedidoDeEmissao, texto: string) =>
  semFatura(chaveDoItemDeEmissao(item), 'falhou', texto)

export function resumoDoLote(resultados: readonly ResultadoDaEmissao[]) {
  const quantos = (...estados: ResultadoDaEmissao['estado'][]) =>
    resultados.filter(({ estado }) => estados.includes(estado)).length
  return {
    criadas: quantos('criada'),
    emitidas: quantos('emitida'),
    jaEstavam: quantos('ja-estava'),
    puladas: quantos('pulada'),
    falharam: quantos('falhou', 'em-triagem', 'precisa-aprovacao'),
  }
}
