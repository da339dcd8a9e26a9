/*
 * Shows the quotes of one purchase and lets an editor pick the winner. Suppliers who quoted are
 * matched to their certificate situation, and avaliarCotacoes turns quotes, situations and the
 * monthly cost of money into the rows, the recommendation and the notices. That cost is local
 * state, so typing a new rate evaluates everything again on the next render. Picking a quote
 * records the choice first, then checks the policy against the purchase that came back, and
 * approves at once when the policy asks for no approval.
 */
import { useState } from 'react'
import { BotaoDoAnexo } from '@/data/arquivos/BotaoDoAnexo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { MarcaDeGravidade } from '@/data/ui/avisos/gravidade'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { aprovacaoPelaPolitica } from '../aprovar/alcadas'
import { decidirCompra } from '../aprovar/decidir'
import { valorDaCompra } from '../aprovar/decidirAprovacao'
import { usePolitica } from '../aprovar/useAprovacao'
import { situacaoDasCertidoes } from '../fornecedores/certidoes'
import type { Fornecedor } from '../fornecedores/tipos'
import { avaliarCotacoes, type CotacaoAvaliada } from './avaliarCotacoes'
import { compraAcao } from './compraAcao'
import { aindaSeCota } from './compras'
import type { Compra } from './tipos'
import { useGestoDaCompra } from './useGestoDaCompra'

/**
 * Falsy pieces drop out before the join, so a delivery term or price difference that is missing or
 * 0 leaves no trace, while a payment term of 0 or none reads "à vista". With delivery 5, payment
 * 30 and difference 2.5 the line is "entrega em 5d · paga em 30d · +2,5%".
 */
const condicoes = ({ prazoEntregaDias, prazoPagamentoDias, diferencaPct }: CotacaoAvaliada) =>
  [
    prazoEntregaDias && `entrega em ${prazoEntregaDias}d`,
    prazoPagamentoDias ? `paga em ${prazoPagamentoDias}d` : 'à vista',
    diferencaPct && `+${diferencaPct.toLocaleString('pt-BR')}%`,
  ]
    .filter(Boolean)
    .join(' · ')

interface Props {
  compra: Compra
  fornecedores: readonly Fornecedor[]
  /**
   * Governs just the Escolher button; the list, the rate field and the notices appear without it.
   */
  podeEditar: boolean
  /** Por que ainda não se sabe quem está irregular: sem isso, nada se recomenda. */
  semAsCertidoes: string | null
}

export function CotacoesDaCompra({ compra, fornecedores, podeEditar, semAsCertidoes }: Props) {
  const notificar = useToast()
  // While the policy loads, carregando keeps Escolher disabled, because escolher would otherwise
  // decide about approval with a policy that has not arrived.
  const { politica, carregando } = usePolitica()
  const { ocupado, fazer } = useGestoDaCompra()
  const [vendo, setVendo] = useState<string>()
  const [custoDoDinheiroAoMesPct, setCustoDoDinheiro] = useState(0)
  // A quote from someone outside the register has no matching supplier here and so contributes no
  // certificate situation. A supplier with two quotes still appears once, since the filter runs
  // over suppliers.
  const cotaram = fornecedores.filter(({ id }) => compra.cotacoes.some(({ fornecedorId }) => fornecedorId === id))
  const situacoes = cotaram.map(fornecedor => situacaoDasCertidoes(fornecedor, hoje()))
  const { cotacoes, recomendada, avisos, porQueNaoAMaisBarata, economiaCentavos } = avaliarCotacoes(
    compra.cotacoes,
    situacoes,
    { custoDoDinheiroAoMesPct },
  )
  // Picking is possible while the purchase is still being quoted. porDecidir reaches one stage
  // further, to "aguardando-aprovacao", so whoever approves still sees irregular suppliers,
  // notices and the recommendation, but no button.
  const emAberto = aindaSeCota(compra)
  const porDecidir = emAberto || compra.estado === 'aguardando-aprovacao'
  const recomenda = porDecidir && !semAsCertidoes
  // A missing payment term counts as 0, the same as cash. Terms of none and 0 give one value and
  // hide the rate field; 0 and 30 give two and show it.
  const prazosDiferem = new Set(cotacoes.map(({ prazoPagamentoDias }) => prazoPagamentoDias ?? 0)).size > 1

  async function escolher(cotacaoId: string) {
    // If this call fails the function ends here, before any approval is tried.
    const escolhida = await compraAcao({ acao: 'escolher', compraId: compra.id, cotacaoId })
    // Judged on the purchase returned by the call, since the compra prop still dates from before
    // the choice and may lack the winning quote's value.
    const exigida = aprovacaoPelaPolitica(valorDaCompra(escolhida), politica, { ...escolhida, tipo: 'compra' })
    if (exigida.precisaAprovar) return `Escolhida. ${exigida.explicacao}`
    // The choice is already recorded by now, so an approval failure gets its own message instead
    // of surfacing as a failure to choose. The function then returns no success text.
    try {
      await decidirCompra(escolhida, 'aprovar')
      return 'Escolhida e aprovada — nenhuma alçada configurada.'
    } catch (erro) {
      notificar(
        `Escolhida, mas não consegui aprovar: ${motivoDoErro(erro)}. O pedido ficou em "Aguardando aprovação".`,
        'error',
      )
    }
  }

  // The Recomendada badge compares by object identity, so recomendada has to be one of the very
  // objects in cotacoes; a copy would lose the badge. Missing certificates replace the explanation
  // of why the cheapest was passed over, but the other notices stay. An empty list shows the
  // notices in any state, toned as information rather than attention.
  return (
    <BlocoDaJanela
      titulo="Cotações"
      apoio={
        recomenda &&
        economiaCentavos > 0 &&
        `A recomendada economiza ${formatarCentavos(economiaCentavos)} diante da mais cara.`
      }
    >
      <ul aria-label="Cotações" className="divide-y divide-slate-200">
        {cotacoes.map(cotacao => (
          <li key={cotacao.id} className="flex flex-wrap items-center justify-end gap-x-3 gap-y-1 py-2">
            <div className="min-w-48 flex-1">
              <p className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
                {cotacao.fornecedorNome}
                {cotacao.id === compra.cotacaoVencedoraId && <Selo tom="info">Escolhida</Selo>}
                {recomenda && cotacao === recomendada && <Selo tom="ok">Recomendada</Selo>}
              </p>
              <p className="text-xs text-slate-600">{condicoes(cotacao)}</p>
              {porDecidir && cotacao.irregular && (
                <p className="flex items-center gap-1 text-xs text-slate-700">
                  <MarcaDeGravidade gravidade="impede" /> {cotacao.motivosDeBloqueio[0]}
                </p>
              )}
            </div>
            {cotacao.anexoUrl && <BotaoDoAnexo url={cotacao.anexoUrl} aoVer={() => setVendo(cotacao.anexoUrl)} />}
            <span className="tabular-nums">{formatarCentavos(cotacao.valorTotalCentavos)}</span>
            {emAberto && podeEditar && (
              <Botao
                variante="escritorio"
                disabled={ocupado || carregando}
                onClick={() => fazer('Não consegui escolher.', () => escolher(cotacao.id))}
              >
                Escolher
              </Botao>
            )}
          </li>
        ))}
      </ul>
      {porDecidir && prazosDiferem && (
        <div data-sem-aviso className="my-3 max-w-80">
          <CampoForm label="Custo do dinheiro ao mês" hint="Para comparar prazos de pagamento diferentes.">
            <CampoPercentual value={custoDoDinheiroAoMesPct} aoMudar={setCustoDoDinheiro} />
          </CampoForm>
        </div>
      )}
      {(porDecidir || !cotacoes.length) && (
        <div className="flex flex-col gap-2">
          {[
            semAsCertidoes
              ? `As certidões dos fornecedores não foram conferidas. ${semAsCertidoes}`
              : porQueNaoAMaisBarata,
            ...avisos,
          ].map(
            aviso =>
              aviso && (
                <Aviso key={aviso} gravidade={cotacoes.length ? 'atencao' : 'info'}>
                  {aviso}
                </Aviso>
              ),
          )}
        </div>
      )}
      <VisualizadorDeAnexo url={vendo} aoFechar={() => setVendo(undefined)} />
    </BlocoDaJanela>
  )
}
