/*
 * Draws two sister cards, what is to be paid today and what is to be received today, from one
 * shared body. The side picks its half of the cash entries and also decides the tone and the
 * shortcut. On the TV the body becomes a single indicator; elsewhere it is a framed card, where
 * the paying side can add payrolls that have not been entered yet.
 */
import { ArrowDownToLine, ArrowUpFromLine } from 'lucide-react'
import type { ReactNode } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, NumeroDoCartao, PontoParaOuvir, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { atalhoDoReceber, notaDosEventos } from './notaDosEventos'
import { useFolhasPorLancar } from './useFolhasPorLancar'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'

interface Props {
  /**
   * Also the key that picks the half of the entries to read, so its values must match the names
   * the hook returns.
   */
  lado: 'pagar' | 'receber'
  titulo: string
  /**
   * Used only by the TV indicator; the framed card shows titulo instead.
   */
  rotulo: string
  icone: ReactNode
  /** O que se paga hoje e ainda não é conta nenhuma. */
  porLancar?: ReturnType<typeof useFolhasPorLancar>
}

/**
 * Stands in for the side that has no payrolls: a finished reading with no error, so it neither
 * holds the card back nor adds rows.
 */
const NADA_POR_LANCAR = { folhas: [], leitura: { carregando: false, erro: null } }

/** Um dia sem nada para hoje também é resposta: o cartão mostra o zero. */
function CartaoLancamentosDeHoje({ lado, titulo, rotulo, icone, porLancar = NADA_POR_LANCAR }: Props) {
  const { modo, estilo } = usePainel()
  const lancamentos = useLancamentosDoCaixa()
  const leitura = estadoDasLeituras(lancamentos, porLancar.leitura)
  if (leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo={titulo}
        icone={icone}
        leitura={leitura}
        motivo="não consegui ler os lançamentos agora"
      />
    )
  const { hoje, vencido } = lancamentos[lado]
  // Only overdue money changes the tone; what is due today leaves it neutral. Being late in paying
  // is 'ruim', while being owed is 'atencao'.
  const tom = !vencido.totalCentavos ? 'neutro' : lado === 'pagar' ? 'ruim' : 'atencao'
  const quantos = pluralizar(hoje.quantos, 'lançamento', 'lançamentos')
  const apoio = vencido.totalCentavos
    ? `${quantos} · + ${formatarCentavos(vencido.totalCentavos)} já vencido (${vencido.quantos})`
    : `${quantos} · nada vencido`
  const valor = formatarCentavos(hoje.totalCentavos)
  // Overdue entries go along with today's, because the footer note and the receiving shortcut are
  // worked out from both. The large number still counts only today.
  const itens = [...hoje.itens, ...vencido.itens]
  // Returns before the frame, so the TV shows neither the payroll rows nor the footer and
  // shortcut.
  if (modo === 'tv')
    return <CartaoDeIndicador valor={valor} rotulo={rotulo} apoio={apoio} tom={tom} icone={icone} estilo={estilo} />
  return (
    <MolduraDoCartao
      titulo={titulo}
      icone={icone}
      tom={tom}
      rodape={TODOS_OS_ABERTOS + notaDosEventos(itens)}
      atalho={
        lado === 'receber'
          ? atalhoDoReceber(itens, 'abrir contas a receber')
          : { para: '/app/despesas', texto: 'abrir contas a pagar' }
      }
    >
      <NumeroDoCartao tom={tom} valor={valor}>
        <PontoParaOuvir />
        <TextoApagado>{apoio}</TextoApagado>
      </NumeroDoCartao>
      {porLancar.folhas.map(({ mes, para }) => (
        <LinhaDoCartao key={mes} tom="atencao" para={para}>
          + a folha de {mesBr(mes)}, por lançar
        </LinhaDoCartao>
      ))}
    </MolduraDoCartao>
  )
}

/**
 * The payroll hook is called here and not in the shared body, so the receiving card does not
 * trigger that reading. It runs on each render of this component, as hooks require, and its
 * loading or error also holds this card back.
 */
export const CartaoPagarHoje = () => (
  <CartaoLancamentosDeHoje
    lado="pagar"
    titulo="A pagar hoje"
    rotulo="a pagar hoje"
    icone={<ArrowUpFromLine />}
    porLancar={useFolhasPorLancar()}
  />
)

export const CartaoReceberHoje = () => (
  <CartaoLancamentosDeHoje lado="receber" titulo="A receber hoje" rotulo="a receber hoje" icone={<ArrowDownToLine />} />
)
