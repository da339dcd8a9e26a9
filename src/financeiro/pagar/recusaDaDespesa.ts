import { diaEmMesAberto, podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import { mesBr } from '@/data/calendario/textos'
import {
  competenciaDaDespesa,
  type Despesa,
  type EscritaDeDespesa,
  type OperacaoEmDespesa,
  ORIGEM_DA_PONTE,
  valorEstaPreso,
} from '@/data/lancamentos/despesa'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { validarRateio } from '../rateio'
import { CAMPOS_DO_FORNECEDOR, camposAlterados } from './camposAGravar'
import { desceAoPago, recusaDoQueDesce } from './descerAoPago'

type Campos = EscritaDeDespesa['campos']
type FechadoAte = string | null | undefined

const FIXOS_DEPOIS_DE_PAGA: readonly string[] = ['valorCentavos', ...CAMPOS_DO_FORNECEDOR, 'empresaId', 'status']
/**
 * O que ainda falta para pagar a conta, se ainda se paga, a prova de que se pagou, e os pedidos que a folha levou em conta:
 * o mês entregue não muda com isso.
 */
const NAO_MUDA_O_MES: readonly string[] = [
  'previstoPara',
  'linhaDigitavel',
  'formaPagamento',
  'anexoUrl',
  'termoSemEfeito',
  'pedidosConsiderados',
]
export const JA_GRAVADO = 'Este lançamento acabou de ser gravado por outra pessoa.'
export const SO_PELA_LIXEIRA = 'Este lançamento só se exclui, ou se restaura, pela lixeira.'
const PRESA = 'Já saiu dinheiro, ou a conta está num arquivo do banco.'

const podeNascerPaga = ({ importacao, origemCaixa }: Campos) => !!(importacao || origemCaixa)

const mesFechado = (despesa: Campos | Despesa, fechadoAte: FechadoAte) =>
  podeMexerNaCompetencia({ competencia: competenciaDaDespesa(despesa), fechadoAte, acao: 'editar' }).motivo

function erroDoLancamento(campos: Campos, valorCentavos: number): string | null {
  if ((campos.valorCentavos ?? 1) <= 0) return 'O valor tem de ser maior que zero.'
  if ([campos, ...(campos.rateio ?? [])].some(({ postoId, centroCustoId }) => postoId && centroCustoId))
    return 'O custo vai para um posto ou para um centro de custo, não para os dois.'
  // A divisão que não veio não se confere: se deixar de fechar, a conta lê-se inteira.
  return campos.rateio?.length ? validarRateio(campos.rateio, valorCentavos) : null
}

function recusaDaCriacao({ campos }: EscritaDeDespesa, fechadoAte: FechadoAte): string | null {
  if (campos.valorCentavos === undefined || !campos.dataCompetencia) return 'Informe o valor e a competência.'
  const fechado = mesFechado(campos, fechadoAte)
  const quemLancaEscolheOMes = !campos.origem && !podeNascerPaga(campos)
  const noAberto =
    fechado && quemLancaEscolheOMes
      ? ` Ou lance-a em ${mesBr(diaEmMesAberto(campos.dataCompetencia, fechadoAte).slice(0, 7))}.`
      : ''
  return erroDoLancamento(campos, campos.valorCentavos) ?? (fechado && fechado + noAberto)
}

function recusaDaMudanca({ campos: pedidos }: EscritaDeDespesa, atual: Despesa, fechadoAte: FechadoAte): string | null {
  const { valorCentavos: deveCentavos, ...semValor } = pedidos
  const desce = deveCentavos !== undefined && desceAoPago(atual)
  const campos = desce ? semValor : pedidos
  const naoDesce = desce && recusaDoQueDesce(atual, deveCentavos, fechadoAte)
  if (naoDesce) return naoDesce
  const nova = { ...atual, ...campos }
  // Ligar ao cadastro um nome solto não troca de fornecedor, e vale também no que já foi pago ou fechado.
  const ligando = !atual.fornecedorId && !!campos.fornecedorId
  const daLigacao = ['fornecedorId', 'fornecedorNome', ...(atual.fornecedorDocumento ? [] : ['fornecedorDocumento'])]
  const alterados = camposAlterados(atual, campos).filter(campo => !(ligando && daLigacao.includes(campo)))
  if (alterados.includes('origem') || alterados.includes('importacao')) return 'A origem de um lançamento não se muda.'
  // É a categoria que diz se uma linha da folha se paga.
  if (ehProvisaoDaFolha(atual) !== ehProvisaoDaFolha(nova))
    return 'Uma provisão da folha não muda de categoria, e outra linha da folha não vira provisão.'
  if (valorEstaPreso(atual) && alterados.some(campo => FIXOS_DEPOIS_DE_PAGA.includes(campo) && atual[campo]))
    return PRESA
  if (alterados.includes('status') && !atual.origem) return SO_PELA_LIXEIRA
  if (atual.status === 'Pago' && alterados.join() === 'previstoPara') return 'Uma conta paga não se adia.'
  const mesFica = alterados.every(campo => NAO_MUDA_O_MES.includes(campo))
  // A cancelada não pesa no mês dela: pode voltar num que esteja aberto.
  const doMesDela = atual.status === 'Cancelada' ? null : mesFechado(atual, fechadoAte)
  return erroDoLancamento(campos, nova.valorCentavos) ?? (mesFica ? null : (doMesDela ?? mesFechado(nova, fechadoAte)))
}

/** Quem a tinha aberta leria que mudou uma conta a pagar. O que tem origem, só ela o traz de volta. */
export const recusaDaExcluida = ({ op }: OperacaoEmDespesa, atual: Despesa | undefined): string | null =>
  op === 'mudar' && atual?.exclusao && !atual.origem
    ? `${atual.exclusao.por} excluiu este lançamento. Para o mudar, restaure-o em Lançamentos excluídos.`
    : null

/** Por que a operação não vale sobre a conta como ela está guardada; nulo quando vale. */
export function recusaDaDespesa(
  operacao: OperacaoEmDespesa,
  atual: Despesa | undefined,
  fechadoAte: FechadoAte,
): string | null {
  if (operacao.op !== 'apagar' && operacao.jaPaga && !(operacao.op === 'criar' && podeNascerPaga(operacao.campos)))
    return 'Só uma linha importada entra já paga.'
  if (operacao.op === 'criar') return atual ? JA_GRAVADO : recusaDaCriacao(operacao, fechadoAte)
  if (!atual) return 'Este lançamento não existe mais.'
  if (operacao.op !== 'apagar') return recusaDaMudanca(operacao, atual, fechadoAte)
  if (atual.origem !== ORIGEM_DA_PONTE) return 'Só se apaga uma linha lançada pela folha; as outras se cancelam.'
  return valorEstaPreso(atual) ? PRESA : mesFechado(atual, fechadoAte)
}
