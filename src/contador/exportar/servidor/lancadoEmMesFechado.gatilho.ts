import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Fatura } from '@/faturamento/tipos'
import type { Despesa } from '@/financeiro/despesa'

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

const peso = (titulo: Fatura | Despesa | null): string =>
  titulo && !FORA_DO_LIVRO.includes(titulo.status)
    ? JSON.stringify(CAMPOS_QUE_PESAM.map(campo => Reflect.get(titulo, campo)))
    : ''

export default gatilho<Fatura | Despesa>({
  colecao: ['faturas', 'despesas'],
  quando: ({ antes, depois }) => peso(antes) !== peso(depois),
  executar: async (disparo, { banco }) => (await import('./abrirDivergencias')).abrirDivergencias(banco, disparo),
})
