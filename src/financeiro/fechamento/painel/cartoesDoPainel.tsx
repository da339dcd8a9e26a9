/*
 * Draws the panel's cards from the object numerosDoPainel returns, each card taking the slice it
 * shows. Amounts come in cents and are formatted here for the texts. The calendar card also
 * answers clicks: the day goes through destinoDoDia, which supplies both the toast sentence and
 * the address to open.
 */
import { useNavigate } from 'react-router'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { BarraDoTeto, ListaDeBarras } from '@/data/ui/graficos/barras'
import { CalendarioFinanceiroDoMes, type DiaFinanceiro } from '@/data/ui/graficos/CalendarioFinanceiroDoMes'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras } from '@/data/ui/graficos/series'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { percentualSobre } from '../../percentual'
import { mesCurto } from '../../plano/tela/mesCurto'
import { destinoDoDia } from './calendarioDoPainel'
import type { NumerosDoPainel } from './numerosDoPainel'

/**
 * Paired by position with valores in the chart below: revenue first, result second. Changing the
 * order in one place alone would put the wrong name and colour on the bars.
 */
const SERIES = [
  { nome: 'Receita', cor: PALETA_FINANCEIRA.entrada },
  { nome: 'Resultado', cor: PALETA_FINANCEIRA.resultado },
]

export const CartaoDosMeses = ({ seisMeses }: NumerosDoPainel) => (
  <Cartao>
    <CartaoTitulo>Receita × resultado</CartaoTitulo>
    <GraficoDeBarras
      series={SERIES}
      grupos={seisMeses.map(um => ({ rotulo: mesCurto(um.mes), valores: [um.receitaCentavos, um.resultadoCentavos] }))}
    />
  </Cartao>
)

const deQuanto = (um: { realizadoCentavos: number; orcadoCentavos: number }) =>
  `${formatarCentavos(um.realizadoCentavos)} de ${formatarCentavos(um.orcadoCentavos)}`

/**
 * A null orcamento means there is nothing to compare, and the card falls back to the empty
 * message. When percentualSobre gives no percentage, the bar is drawn at 100. The notice about
 * partial spending depends on parcial, which the caller passes besides the panel's numbers.
 */
export const CartaoDoOrcamento = ({ mes, orcamento, parcial }: NumerosDoPainel & { parcial: boolean }) => (
  <Cartao>
    <CartaoTitulo>Orçamento do grupo em {mesCurto(mes)}</CartaoTitulo>
    {orcamento ? (
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p className="tabular-nums">Gastou {deQuanto(orcamento)}</p>
        {parcial && <Aviso>O gasto é parcial: só o das empresas que você alcança.</Aviso>}
        <BarraDoTeto pct={percentualSobre(orcamento.realizadoCentavos, orcamento.orcadoCentavos) ?? 100} />
        {!orcamento.estourados.length && <Aviso gravidade="certo">Nenhuma categoria estourando o teto.</Aviso>}
        <ul className="flex max-h-40 flex-col gap-1 overflow-y-auto">
          {orcamento.estourados.map(linha => (
            <li key={linha.categoriaId} className="flex flex-wrap justify-between gap-x-3">
              <span className="flex items-center gap-1.5">
                <span aria-hidden className="size-2 shrink-0 rounded-full bg-red-500" />
                {linha.nome}
              </span>{' '}
              <span className="text-slate-900 tabular-nums">{deQuanto(linha)}</span>
            </li>
          ))}
        </ul>
      </div>
    ) : (
      <MensagemVazia message="Nada orçado para este mês. Os tetos se definem em Orçamento." />
    )}
  </Cartao>
)

/**
 * Keeps the order it receives, already sorted and cut in carteiraDeHoje. The bar measures the
 * whole open balance; the overdue part appears just as supporting text, and zero overdue reads 'em
 * dia'.
 */
export const CartaoDosDevedores = ({ carteira }: NumerosDoPainel) => (
  <Cartao>
    <CartaoTitulo>Quem mais deve</CartaoTitulo>
    <ListaDeBarras
      formatar={formatarCentavos}
      linhas={carteira.maioresDevedores.map(({ nome, emAbertoCentavos, vencidoCentavos }) => ({
        rotulo: nome,
        valor: emAbertoCentavos,
        apoio: vencidoCentavos ? `${formatarCentavos(vencidoCentavos)} vencidos` : 'em dia',
      }))}
    />
  </Cartao>
)

export function CartaoDoCalendario({ dias }: NumerosDoPainel) {
  const navegar = useNavigate()
  const notify = useToast()

  function abrir({ dia }: DiaFinanceiro) {
    // Days count from 1 and the array from 0, so the 10th is dias[9]. This holds because
    // calendarioDoPainel creates an entry for every day of the month, even the empty ones.
    const destino = destinoDoDia(dias[dia - 1]!)
    // A day with nothing open has no destination, so the click neither notifies nor navigates.
    if (!destino) return
    notify(destino.frase)
    navegar(destino.endereco)
  }

  return (
    <Cartao>
      <CartaoTitulo>Em aberto em {mesCurto(dias[0]!.data)}, pelo vencimento</CartaoTitulo>
      <CalendarioFinanceiroDoMes dias={dias} aoClicarNoDia={abrir} />
    </Cartao>
  )
}
