import { statusAoDesfazerQuitacao, statusPeloSaldo } from '@/faturamento/fatura/situacaoDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import type { Despesa } from '../../despesa'
import { diaDaUltimaBaixa } from '../../periodo/diaDaUltimaBaixa'
import { saldoAPagar } from '../../saldoDaDespesa'
import { descontoDaLinha, descontoSemAsBaixas } from '../descontoSemAsBaixas'
import type { CarimboDaConciliacao } from '../tipos'
import { carimboDaLinha, carimbosDoTitulo, emDoisCampos, tirarLinhaDoTitulo } from './carimbos'
import { desfazerConfirmacao } from './confirmarBaixa'
import type { Ato, LadoDoTitulo, Titulo } from './tipos'
import { type Baixa, baixasDoTitulo, baixasQueFicam, type MudancaDoTitulo, posicaoDaBaixa } from './titulo'

const somar = (baixas: readonly Baixa[], campo: 'valorCentavos' | 'encargosCentavos') =>
  baixas.reduce((soma, baixa) => soma + (baixa[campo] ?? 0), 0)

function semOCarimbo(titulo: Titulo, fitid: string, contaId: string | null): MudancaDoTitulo {
  const { conciliacao, conciliacoesAnteriores: outros } = tirarLinhaDoTitulo(titulo, fitid, contaId)
  return { conciliacao, conciliacoesAnteriores: outros.length ? outros : undefined }
}

/** O título refeito com as baixas que ficam: outras linhas podem ter entrado ou saído depois desta. */
function comAsQueFicam(lado: LadoDoTitulo, titulo: Titulo, ficam: Baixa[]): MudancaDoTitulo {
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
    status: titulo.status === 'Paga' ? statusAoDesfazerQuitacao(titulo) : (titulo as Fatura).status,
    recebimentos: lista,
    ultimoRecebimentoEm: diaDaUltimaBaixa(ficam),
    jurosCentavos: somar(ficam, 'encargosCentavos') || undefined,
    ...(!ultima && { retencoesNoPagamento: undefined }),
  }
}

/** Quem pagou a mais deixou o título coberto também sem esta linha: aberto, ficaria a zero para sempre. */
function seguePago(lado: LadoDoTitulo, titulo: Titulo, baixas: readonly Baixa[]): MudancaDoTitulo {
  const status = lado === 'fatura' ? statusPeloSaldo(titulo as Fatura) : saldoAPagar(titulo as Despesa) ? '' : 'Pago'
  const pago = status === 'Paga' || status === 'Pago'
  return pago ? ({ status, dataPagamento: diaDaUltimaBaixa(baixas) } as MudancaDoTitulo) : {}
}

/** O desconto disse-se do que faltava, com o resto pago: sem pagamento nenhum, a conta volta a dever-se inteira. */
const semDescontoSozinho = (titulo: Titulo): MudancaDoTitulo => ({
  ...descontoSemAsBaixas(titulo),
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
function semODesconto(titulo: Titulo, carimbo: CarimboDaConciliacao) {
  const dela = descontoDaLinha(carimbo)
  if (!dela) return {}
  const { descontoCentavos = 0 } = titulo
  const dado = (dela.paraCentavos ?? descontoCentavos) - dela.deCentavos
  let chegouA = dela.deCentavos + dado
  const carimbos = carimbosDoTitulo(titulo)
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
  lado: LadoDoTitulo,
  titulo: Titulo,
  { fitid, contaId }: { fitid: string; contaId: string | null },
  ato: Ato,
): { patch: MudancaDoTitulo; reverteu: boolean } {
  const carimbo = carimboDaLinha(titulo, fitid, contaId)
  if (!carimbo) return { patch: semOCarimbo(titulo, fitid, contaId), reverteu: false }
  const baixas = baixasDoTitulo(lado, titulo)
  const dela = posicaoDaBaixa(baixas, baixa => ehABaixaDo(carimbo, baixa), carimbo)
  const semDesconto = dela >= 0 || carimbo.baixaEm ? semODesconto(titulo, carimbo) : {}
  const semALinha = { ...semDesconto, ...semOCarimbo({ ...titulo, ...semDesconto }, fitid, contaId) }
  if (dela < 0) {
    const comoEra = carimbo.baixaEm && desfazerConfirmacao(lado, { ...titulo, ...semALinha } as Titulo, carimbo)
    return { patch: { ...semALinha, ...comoEra } as MudancaDoTitulo, reverteu: false }
  }
  const estorno = {
    em: ato.em,
    por: ato.porNome,
    motivo: 'Desfeito na conciliação bancária.',
    valorPagoCentavos: baixas[dela]!.valorCentavos,
    dataPagamento: carimbo.em,
  }
  const outras = semODescontoAchado(baixas.toSpliced(dela, 1), carimbo)
  const ficam = baixasQueFicam(lado, { ...titulo, ...semDesconto } as Titulo, outras)
  const patch = {
    ...comAsQueFicam(lado, titulo, ficam),
    ...semALinha,
    estornos: [...(titulo.estornos ?? []), estorno],
  }
  const depois = { ...titulo, ...patch } as Titulo
  const soODesconto = ficam.length > 0 && !somar(ficam, 'valorCentavos')
  const resto = soODesconto ? semDescontoSozinho(depois) : seguePago(lado, depois, ficam)
  return { patch: { ...patch, ...resto } as MudancaDoTitulo, reverteu: true }
}

/** O que a linha criou se cancela, e nunca se apaga. */
export const cancelarOCriado = (titulo: Titulo, fitid: string, contaId: string | null, ato: Ato) =>
  ({
    ...semOCarimbo(titulo, fitid, contaId),
    status: 'Cancelada',
    canceladaEm: ato.em,
    canceladaPor: ato.porNome,
    observacao: [titulo.observacao, 'Cancelada: desfeito na conciliação bancária.']
      .filter(Boolean)
      .join(' · ')
      .slice(-500),
  }) as MudancaDoTitulo
