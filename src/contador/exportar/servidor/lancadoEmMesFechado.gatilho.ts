/*
 * Starts the divergence check only when a write changes something that can alter the accounting
 * entries.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { FATURAS_DOS_EVENTOS, type TituloGuardado, tituloDaColecao } from '@/financeiro/periodo/tituloDaColecao'

/**
 * A field that affects the entries must be listed here, or its changes go unnoticed.
 */
const CAMPOS_QUE_PESAM = [
  'empresaId',
  'contratoId',
  'valorCentavos',
  'categoriaId',
  'rateio',
  'competencia',
  'dataCompetencia',
  'dataEmissao',
  'retencoes',
  'retencoesInformadas',
  'retencoesNoPagamento',
  'notasCredito',
]
const FORA_DO_LIVRO = ['Cancelada', 'Prevista']

/**
 * Absent, cancelled and planned titles all weigh '', so issuing a planned invoice counts as a
 * change.
 */
function peso(colecao: string, guardado: TituloGuardado | null): string {
  const titulo = guardado && tituloDaColecao(colecao, guardado)
  return titulo && !FORA_DO_LIVRO.includes(titulo.status)
    ? JSON.stringify(CAMPOS_QUE_PESAM.map(campo => Reflect.get(titulo, campo)))
    : ''
}

export default gatilho<TituloGuardado>({
  colecao: ['faturas', 'despesas', FATURAS_DOS_EVENTOS],
  quando: ({ colecao, antes, depois }) => peso(colecao, antes) !== peso(colecao, depois),
  executar: async (disparo, { banco }) => (await import('./abrirDivergencias')).abrirDivergencias(banco, disparo),
})
