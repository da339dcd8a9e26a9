/*
 * Checks an entry meant for the caixa and shapes what will be stored. errosDoMovimento gathers
 * what blocks it, field by field; validarMovimentoDeCaixa returns one error or, with none, at most
 * one warning that doesn't block. montarMovimentoDeCaixa cleans the fields of a movement, and
 * despesaDoPagamentoEmEspecie turns a cash payment into a paid expense. None of them saves
 * anything, and the balance and the open state come from the caller.
 */
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { formatarCentavos as brl } from '@/data/texto/dinheiro'
import { porCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type Recusado, recusado } from '../contas/conferirTransferencia'
import { type ParametrosDoCaixa, precisaAprovacao } from './parametros'
import { type MovimentoDeCaixa, saiDaGaveta } from './tipos'

export type EntradaDoCaixa = Pick<MovimentoDeCaixa, 'tipo' | 'valorCentavos' | 'responsavel'> &
  Partial<MovimentoDeCaixa>

interface Pedido {
  entrada: EntradaDoCaixa
  saldoAtualCentavos: number
  caixaAberto: boolean
  params: ParametrosDoCaixa
}

export const ABRA_O_CAIXA =
  'Abra o caixa primeiro, declarando o dinheiro que já está na gaveta. Sem abertura, todo saldo daqui para a frente é chute.'
export const SEM_RESPONSAVEL = 'Diga quem está com o dinheiro — caixa em espécie sem responsável não se apura.'

const SEM_MOTIVO: Partial<Record<MovimentoDeCaixa['tipo'], string>> = {
  acerto:
    'Acerto exige motivo. Acerto sem porquê é o saldo digitado por cima com outro nome — é exatamente o que este caixa existe para impedir.',
  abertura:
    'Este caixa já está aberto. Reabrir declara um saldo novo por cima do derivado — exige motivo, e a diferença passa pela mesma aprovação da contagem.',
  pagamento: 'Diga a que se refere (fornecedor, cliente, nota) — senão a linha não se explica depois.',
  recebimento: 'Diga a que se refere (fornecedor, cliente, nota) — senão a linha não se explica depois.',
  sangria: 'Escolha a conta de destino ou diga para onde o dinheiro foi.',
  suprimento: 'Escolha a conta de origem ou diga de onde o dinheiro veio.',
}

/**
 * Takes no params because the ceiling and the approval limit only produce warnings, never errors.
 */
export function errosDoMovimento({ entrada, saldoAtualCentavos, caixaAberto }: Omit<Pedido, 'params'>) {
  const { tipo } = entrada
  const valor = Math.round(entrada.valorCentavos)
  // Zero passes only for an opening, since a drawer may start empty; 0.4 rounds to 0 and is
  // refused for the other types.
  const valorServe = Number.isFinite(valor) && (valor > 0 || (valor === 0 && tipo === 'abertura'))
  // For a sangria or suprimento the other account already tells where the money went or came from,
  // so it replaces the motivo.
  const aContaExplica = (tipo === 'sangria' || tipo === 'suprimento') && entrada.contraContaId
  // The motivo is only demanded with the caixa open, so a first opening needs none and a reopening
  // does. A payment tied to a despesaId needs no categoria. Taking out the exact balance is
  // allowed: with 80_00 in the drawer, 80_00 passes and 80_01 is refused.
  return porCampo([
    { campo: 'valorCentavos', texto: !valorServe && 'O valor precisa ser maior que zero.' },
    { campo: 'responsavel', texto: !entrada.responsavel.trim() && SEM_RESPONSAVEL },
    { campo: 'tipo', texto: !caixaAberto && tipo !== 'abertura' && ABRA_O_CAIXA },
    { campo: 'sentido', texto: tipo === 'acerto' && !entrada.sentido && 'Diga se o acerto é sobra ou falta.' },
    {
      campo: 'motivo',
      texto: (caixaAberto && !entrada.motivo?.trim() && !aContaExplica && SEM_MOTIVO[tipo]) || null,
    },
    {
      campo: 'categoriaId',
      texto:
        tipo === 'pagamento' &&
        !entrada.despesaId &&
        !entrada.categoriaId &&
        'Escolha a categoria deste pagamento. Sem ela, o dinheiro sai da gaveta e não aparece na DRE, no orçamento nem no custo de nenhum cliente — some do sistema.',
    },
    {
      campo: 'valorCentavos',
      texto:
        saiDaGaveta(tipo) &&
        valor > saldoAtualCentavos &&
        `O caixa tem ${brl(saldoAtualCentavos)}. Não dá para tirar ${brl(valor)} — dinheiro vivo não tem cheque especial. Confira o valor ou lance o suprimento que faltou.`,
    },
  ])
}

function avisoDoMovimento({ entrada, saldoAtualCentavos, params }: Pedido, valor: number): string | false {
  const { tipo } = entrada
  if (saiDaGaveta(tipo))
    return (
      tipo === 'pagamento' &&
      !(entrada.despesaId || entrada.postoId || entrada.centroCustoId) &&
      'Sem posto nem setor, este pagamento entra como ESTRUTURA: ele não vai contar no custo de nenhum cliente e fica fora dos limites por centro de custo.'
    )
  if (tipo === 'acerto')
    return (
      precisaAprovacao(valor, params) &&
      `Acima de ${brl(params.limiteAprovacaoCentavos)}: este acerto só vale no saldo depois que OUTRA pessoa aprovar.`
    )
  // An opening replaces the balance instead of adding to it. With 1_900_00 in the drawer and a
  // ceiling of 2_000_00, receiving 150_00 leaves 2_050_00 and warns; reopening with 150_00
  // doesn't.
  const fica = tipo === 'abertura' ? valor : saldoAtualCentavos + valor
  return (
    params.tetoCentavos > 0 &&
    fica > params.tetoCentavos &&
    `Passa do teto de ${brl(params.tetoCentavos)}: o caixa fica com ${brl(fica)}. Faça uma sangria para o banco.`
  )
}

export function validarMovimentoDeCaixa(pedido: Pedido): Recusado | { ok: true; avisos: string[] } {
  const valor = Math.round(pedido.entrada.valorCentavos)
  const erro = primeiroErro(errosDoMovimento(pedido))
  if (erro) return recusado(erro)
  const aviso = avisoDoMovimento(pedido, valor)
  return { ok: true, avisos: aviso ? [aviso] : [] }
}

/** Os textos vão aparados, e o que ficou vazio não se guarda. */
export function montarMovimentoDeCaixa(digitado: MovimentoDeCaixa): MovimentoDeCaixa {
  // 0 and false survive the filter; null, undefined and blank text go.
  const campos = Object.entries(digitado)
    .map(([campo, valor]) => [campo, typeof valor === 'string' ? valor.trim() : valor])
    .filter(([, valor]) => (valor ?? '') !== '')
  // A count carries its numbers in contadoCentavos and esperadoCentavos, where diferencaDe reads
  // them, so its own value is 0.
  const semValor = digitado.tipo === 'contagem' || digitado.tipo === 'aprovacao'
  const valorCentavos = semValor ? 0 : Math.round(digitado.valorCentavos)
  // Order matters: a criadoEm already filled in replaces the present time, and the rounded
  // valorCentavos, last, replaces the raw one.
  return { criadoEm: agoraEmISO(), ...Object.fromEntries(campos), valorCentavos }
}

interface PagamentoEmEspecie
  extends Pick<
    MovimentoDeCaixa,
    'contaId' | 'valorCentavos' | 'motivo' | 'responsavel' | 'categoriaId' | 'postoId' | 'centroCustoId'
  > {
  movimentoId: string
  contaApelido: string
  dia: Dia
  /** O uid de quem lançou. */
  criadoPor?: string
}

/** O dinheiro que saiu da gaveta só chega ao resultado, ao orçamento e ao custo do posto como conta paga. */
export function despesaDoPagamentoEmEspecie(pagamento: PagamentoEmEspecie) {
  const { movimentoId, contaId, dia, valorCentavos, categoriaId, postoId, centroCustoId, criadoPor } = pagamento
  // Without a categoria there is no expense to build, and the caller must handle the null;
  // errosDoMovimento lets such a payment through when it already has a despesaId.
  if (!categoriaId) return null
  // Competência, due date and payment share one day and the full value is paid, so nothing stays
  // open. Empty optional ids leave no key in the object.
  return {
    descricao: (pagamento.motivo?.trim() || 'Pagamento em espécie').slice(0, 180),
    valorCentavos,
    valorPagoCentavos: valorCentavos,
    categoriaId,
    dataCompetencia: dia,
    dataVencimento: dia,
    dataPagamento: dia,
    status: 'Pago' as const,
    contaBancariaId: contaId,
    observacao: `Pago em dinheiro no caixa ${pagamento.contaApelido} por ${pagamento.responsavel}.`.replace(
      /\s+/g,
      ' ',
    ),
    origemCaixa: { movimentoId, contaId },
    ...(postoId && { postoId }),
    ...(centroCustoId && { centroCustoId }),
    ...(criadoPor && { criadoPorUid: criadoPor }),
  }
}
