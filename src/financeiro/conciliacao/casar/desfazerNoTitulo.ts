import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import { statusAoDesfazerQuitacao, statusPeloSaldo } from '@/faturamento/fatura/situacaoDaFatura'
import { descontoDaLinha, descontoSemAsBaixas } from '@/faturamento/receber/descontoSemAsBaixas'
import { diaDaUltimaBaixa } from '@/faturamento/receber/diaDaUltimaBaixa'
import { saldoAPagar } from '../../saldoDaDespesa'
import { carimboDaLinha, carimbosDoTitulo, emDoisCampos, tirarLinhaDoTitulo } from './carimbos'
import { desfazerConfirmacao } from './confirmarBaixa'
import type { Ato, Titulo } from './tipos'
import { type Baixa, baixasDoTitulo, baixasQueFicam, comMudanca, type MudancaDoTitulo, posicaoDaBaixa } from './titulo'

const somar = (baixas: readonly Baixa[], campo: 'valorCentavos' | 'encargosCentavos') =>
  baixas.reduce((soma, baixa) => soma + (baixa[campo] ?? 0), 0)

function semOCarimbo({ registro }: Titulo, fitid: string, contaId: string | null) {
  const { conciliacao, conciliacoesAnteriores: outros } = tirarLinhaDoTitulo(registro, fitid, contaId)
  return { conciliacao, conciliacoesAnteriores: outros.length ? outros : undefined }
}

/** O título refeito com as baixas que ficam: outras linhas podem ter entrado ou saído depois desta. */
function comAsQueFicam({ lado, registro }: Titulo, ficam: Baixa[]): MudancaDoTitulo {
  const lista = ficam.length ? ficam : undefined
  const ultima = ficam.at(-1)
  const comum = {
    dataPagamento: undefined,
    valorPagoCentavos: somar(ficam, 'valorCentavos') || undefined,
    contaBancariaId: ultima?.contaBancariaId ?? undefined,
  }
  if (lado === 'despesa')
    return { ...comum, status: 'Pendente', pagamentos: lista, ultimoPagamentoEm: diaDaUltimaBaixa(ficam) }
  return {
    ...comum,
    status: registro.status === 'Paga' ? statusAoDesfazerQuitacao(registro) : registro.status,
    recebimentos: lista,
    ultimoRecebimentoEm: diaDaUltimaBaixa(ficam),
    jurosCentavos: somar(ficam, 'encargosCentavos') || undefined,
    ...(!ultima && { retencoesNoPagamento: undefined }),
  }
}

/** Quem pagou a mais deixou o título coberto também sem esta linha: aberto, ficaria a zero para sempre. */
function seguePago({ lado, registro }: Titulo, baixas: readonly Baixa[]): MudancaDoTitulo {
  const dataPagamento = diaDaUltimaBaixa(baixas)
  if (lado === 'despesa') return saldoAPagar(registro) ? {} : { status: 'Pago', dataPagamento }
  return statusPeloSaldo(registro) === 'Paga' ? { status: 'Paga', dataPagamento } : {}
}

/** O desconto disse-se do que faltava, com o resto pago: sem pagamento nenhum, a conta volta a dever-se inteira. */
const semDescontoSozinho = ({ registro }: Titulo): MudancaDoTitulo => ({
  ...descontoSemAsBaixas(registro),
  pagamentos: undefined,
  ultimoPagamentoEm: undefined,
})

const ehABaixaDo = ({ em, rateio, contaId, baixaEm }: CarimboDaConciliacao, baixa: Baixa) =>
  !baixaEm &&
  !baixa.desconto &&
  baixa.em === em &&
  baixa.valorCentavos === rateio?.parteCentavos &&
  (baixa.contaBancariaId ?? undefined) === contaId

/**
 * Sai só o desconto que a linha deu. As que vieram depois, e contaram com ele, passam a partir do que havia antes dela. O
 * desconto mudado à mão fica.
 */
function semODesconto({ registro }: Titulo, carimbo: CarimboDaConciliacao) {
  const dela = descontoDaLinha(carimbo)
  if (!dela) return {}
  const { descontoCentavos = 0 } = registro
  const dado = (dela.paraCentavos ?? descontoCentavos) - dela.deCentavos
  let chegouA = dela.deCentavos + dado
  const carimbos = carimbosDoTitulo(registro)
  const depois = carimbos.splice(carimbos.indexOf(carimbo) + 1).map(outro => {
    const desconto = descontoDaLinha(outro)
    if (!desconto?.paraCentavos || desconto.deCentavos !== chegouA) return outro
    chegouA = desconto.paraCentavos
    return { ...outro, antes: { ...outro.antes, descontoCentavos: desconto.deCentavos - dado || null } }
  })
  if (chegouA !== descontoCentavos) return {}
  return { ...emDoisCampos([...carimbos, ...depois]), descontoCentavos: descontoCentavos - dado || undefined }
}

/** A baixa à mão guarda o desconto que achou: o da linha que se desfaz já não é o que havia antes dela. */
function semODescontoAchado(baixas: Baixa[], carimbo: CarimboDaConciliacao): Baixa[] {
  const { deCentavos = 0, paraCentavos } = descontoDaLinha(carimbo) ?? {}
  return baixas.map(baixa =>
    baixa.desconto && baixa.desconto.deCentavos === paraCentavos
      ? { ...baixa, desconto: { ...baixa.desconto, deCentavos } }
      : baixa,
  )
}

/** Tira a baixa que a linha deu, com o desconto dela. Se a linha só confirmou uma baixa, ela volta a ser como era. */
export function desfazerNoTitulo(
  titulo: Titulo,
  { fitid, contaId }: { fitid: string; contaId: string | null },
  ato: Ato,
): { patch: MudancaDoTitulo; reverteu: boolean } {
  const carimbo = carimboDaLinha(titulo.registro, fitid, contaId)
  if (!carimbo) return { patch: semOCarimbo(titulo, fitid, contaId), reverteu: false }
  const baixas = baixasDoTitulo(titulo)
  const dela = posicaoDaBaixa(baixas, baixa => ehABaixaDo(carimbo, baixa), carimbo)
  const semDesconto = dela >= 0 || carimbo.baixaEm ? semODesconto(titulo, carimbo) : {}
  const semALinha = { ...semDesconto, ...semOCarimbo(comMudanca(titulo, semDesconto), fitid, contaId) }
  if (dela < 0) {
    const comoEra = carimbo.baixaEm && desfazerConfirmacao(comMudanca(titulo, semALinha), carimbo)
    return { patch: { ...semALinha, ...comoEra }, reverteu: false }
  }
  const estorno = {
    em: ato.em,
    por: ato.porNome,
    motivo: 'Desfeito na conciliação bancária.',
    valorPagoCentavos: baixas[dela]!.valorCentavos,
    dataPagamento: carimbo.em,
  }
  const outras = semODescontoAchado(baixas.toSpliced(dela, 1), carimbo)
  const ficam = baixasQueFicam(comMudanca(titulo, semDesconto), outras)
  const patch = {
    ...comAsQueFicam(titulo, ficam),
    ...semALinha,
    estornos: [...(titulo.registro.estornos ?? []), estorno],
  }
  const depois = comMudanca(titulo, patch)
  const soODesconto = ficam.length > 0 && !somar(ficam, 'valorCentavos')
  const resto = soODesconto ? semDescontoSozinho(depois) : seguePago(depois, ficam)
  return { patch: { ...patch, ...resto } as MudancaDoTitulo, reverteu: true }
}

/** O que a linha criou se cancela, e nunca se apaga. */
export const cancelarOCriado = (titulo: Titulo, fitid: string, contaId: string | null, ato: Ato): MudancaDoTitulo => ({
  ...semOCarimbo(titulo, fitid, contaId),
  status: 'Cancelada',
  canceladaEm: ato.em,
  canceladaPor: ato.porNome,
  observacao: [titulo.registro.observacao, 'Cancelada: desfeito na conciliação bancária.']
    .filter(Boolean)
    .join(' · ')
    .slice(-500),
})
