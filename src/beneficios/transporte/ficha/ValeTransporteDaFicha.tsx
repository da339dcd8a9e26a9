/*
 * Puts together the transport voucher tab: the current route, the search for a new one, its legs,
 * the cards, the routes for cover days and the history. The hook useVale turns user actions into a
 * new voucher, which is normalised and passed to mudarVale, and costs, cards and notices are
 * recomputed from it on render. Costs are in centavos per day and are worked out twice, with
 * integrations and without them, to show the saving. Remote work sits beside all this with its own
 * permission check and its own immediate saving.
 */
import { fichaComoEsta } from '@/cadastro/ficha/fichaComoEsta'
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import type { TrechoDeVt, ValeTransporteDaFicha as Vale } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { cartoesDosTrechos } from '../cartoesDaRota'
import { cobrancasDaRota, custoDiaDaRota, somaDasCobrancas } from '../cobrancas'
import { integracoesDaPessoa } from '../integracoes'
import type { RotaNaOrdem } from '../rotaTransporte'
import { normalizarValeTransporte, registrosDe, valorDoTrecho } from '../valeTransporte'
import { CartoesDaRota } from './CartoesDaRota'
import { LinhaDoTrecho } from './LinhaDoTrecho'
import {
  aplicarRota,
  aprovarProposta,
  comTrechosAMao,
  guardarRotaDoPosto,
  impedimentoDeGuardarARota,
  type OndeVai,
  type PostoDeDestino,
} from './rotaDoVale'
import { TrabalhoRemotoDaFicha } from './TrabalhoRemotoDaFicha'
import { TracarRota } from './TracarRota'

/**
 * Text from '1' to '31', because the select deals in strings; the choice is turned back into a
 * number when stored.
 */
const DIAS_DE_UM_MES = Array.from({ length: 31 }, (_, i) => String(i + 1))

/**
 * Leg added by hand, with no table fare and a zero amount until the user fills it in. The id is
 * the current time in base 36; it is the React key of the row and the key under which the leg's
 * card is looked up.
 */
const trechoNovo = (): TrechoDeVt => ({
  id: `vt-${Date.now().toString(36)}`,
  descricao: '',
  modo: 'onibus',
  tarifaId: null,
  tarifaCentavos: 0,
  viagensDia: 2,
})

/**
 * Gathers what the tab reads from the record and the actions that change it. The actions pass
 * through mudar, so normalisation cannot be skipped by one of them.
 */
function useVale(ficha: FichaAberta) {
  const notify = useToast()
  const { profile } = useAuth()
  const baseLegal = useFonteDaBase()
  const { vale, mudarVale, parametros } = ficha
  const tabela = registrosDe(parametros.tarifasVT)
  // Integrations are judged for the person as the record stands now and for today's date, so edits
  // in the form can change which ones apply.
  const integracoes = integracoesDaPessoa(parametros.integracoesVT ?? [], fichaComoEsta(ficha), hoje(), baseLegal)
  const trechos = registrosDe(vale.trechos)
  // Starts from the voucher of this render, not from the result of an earlier call. An action
  // should therefore gather its changes into a single call, as those below do.
  const mudar = (parte: Vale) => mudarVale(normalizarValeTransporte({ ...vale, ...parte }))
  // Stamp for a route change: time, name and daily cost. The cost is that of the legs passed in,
  // so callers must give the new legs and not those still on screen. Without a profile the name is
  // left blank.
  const quemMudou = (novos: readonly TrechoDeVt[]) => ({
    em: agoraEmISO(),
    porNome: profile?.nome ?? '',
    valorDiaCentavos: custoDiaDaRota(novos, tabela, integracoes),
  })
  return {
    tabela,
    integracoes,
    trechos,
    mudar,
    // Manual edits go through comTrechosAMao instead of a plain merge, which keeps them distinct
    // from a traced route applied by aplicar.
    mudarTrechos: (novos: TrechoDeVt[]) => mudar(comTrechosAMao(vale, novos)),
    // Legs without a fare do not block the route. They are applied as they are, and the message
    // gives their number so that the user fills in the amounts below.
    aplicar(opcao: RotaNaOrdem, destino: OndeVai) {
      mudar(aplicarRota(vale, opcao, destino, quemMudou(opcao.trechos)))
      notify(
        opcao.semTarifa
          ? `Rota aplicada — ${opcao.semTarifa} trecho(s) sem tarifa na tabela do DP: preencha o valor abaixo.`
          : 'Rota aplicada com as tarifas da tabela do DP.',
      )
    },
    guardar(opcao: RotaNaOrdem, { posto, postoId }: PostoDeDestino) {
      const impedimento = impedimentoDeGuardarARota(opcao)
      // Unlike aplicar, this refuses a route with an impediment, and does so before the voucher is
      // touched.
      if (impedimento) return notify(impedimento, 'error')
      mudar(guardarRotaDoPosto(vale, opcao, postoId, agoraEmISO()))
      notify(`Rota guardada para os dias em que a pessoa cobrir ${comPontoFinal(posto)}`)
    },
    aprovar() {
      // The cost is computed from the proposed legs, since those in vale are still the old ones at
      // this point. A missing proposal counts as having no legs.
      mudar(aprovarProposta(vale, quemMudou(vale.rotaProposta?.trechos ?? [])))
      // The approval changes the voucher held by the form, which is why the message still asks for
      // the record to be saved.
      notify('Rota nova aprovada — confira as tarifas e salve a ficha.')
    },
  }
}

/**
 * Summarises the route in use. A cost without a summary means that the legs were put together by
 * hand, and then origin, destination and tracing date are left out.
 */
function RotaAtual({ vale, custoDia, aoManter }: { vale: Vale; custoDia: number; aoManter: () => void }) {
  const { rotaResumo, rotaOrigem, rotaDestino, rotaCalculadaEm, rotaDesatualizada } = vale
  // With neither a summary nor a cost there is no route to speak of, and the box disappears.
  if (!rotaResumo && !custoDia) return null
  return (
    <div className="rounded-lg bg-slate-50 px-3 py-2.5 text-sm">
      <div className="flex flex-wrap items-baseline justify-between gap-x-4">
        <p className="font-medium text-slate-900">{rotaResumo || 'Composição montada à mão'}</p>
        <p className="font-medium text-slate-900 tabular-nums">{formatarCentavos(custoDia)} por dia</p>
      </div>
      {rotaResumo && (
        <p className="text-slate-600">
          {[rotaOrigem, rotaDestino].filter(Boolean).join(' → ')}
          {rotaCalculadaEm && ` · traçada em ${dataHoraBr(rotaCalculadaEm)}`}
        </p>
      )}
      {rotaDesatualizada && (
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <p className="text-amber-800">
            A casa ou o posto mudou depois desta rota. Trace de novo, ou corrija os trechos.
          </p>
          <Botao variante="secundario" onClick={aoManter}>
            A rota é a mesma
          </Botao>
        </div>
      )}
    </div>
  )
}

interface PropsDasCoberturas extends PropsDaAba {
  /** Recebe as que ficam. */
  remover: (rotas: NonNullable<Vale['rotasPorPosto']>) => void
}

/**
 * Lists the routes kept for other posts. Removal passes on the remaining routes rather than the
 * removed one, so the parent can store the list as it comes.
 */
function RotasDasCoberturas({ ficha: { vale, postos }, remover }: PropsDasCoberturas) {
  const rotas = vale.rotasPorPosto ?? []
  if (!rotas.length) return null
  return (
    <SubsecaoDoFormulario titulo="Quando cobre outro posto">
      <ul className="divide-y divide-slate-100 text-sm text-slate-700">
        {rotas.map(({ postoId, resumo }) => {
          // A post that is not found in the list still gets a row under a generic name, so its
          // route can be seen and removed.
          const posto = postos.find(({ id }) => id === postoId)?.nome ?? 'Outro posto'
          return (
            <li key={postoId} className="flex items-center justify-between gap-3 py-1.5">
              <span className="min-w-0">
                <b className="font-medium text-slate-900">{posto}</b>
                {resumo && `: ${resumo}`}
              </span>
              <BotaoRemover
                aria-label={`Remover a rota para ${posto}`}
                onClick={() => remover(rotas.filter(rota => rota.postoId !== postoId))}
              />
            </li>
          )
        })}
      </ul>
    </SubsecaoDoFormulario>
  )
}

/**
 * Takes the voucher itself as props and shows the changes in the order in which they are stored.
 * The key joins the time and the summary, so that pair has to differ between entries.
 */
function Historico({ historico = [] }: Vale) {
  if (!historico.length) return null
  return (
    <SubsecaoDoFormulario titulo="Mudanças na rota">
      <ul className="flex flex-col gap-1.5 text-sm text-slate-700">
        {historico.map(({ em, porNome, valorDiaCentavos, resumo }) => (
          <li key={`${em} ${resumo}`}>
            <span className="tabular-nums">
              {dataHoraBr(em)} · {formatarCentavos(valorDiaCentavos)} por dia
            </span>{' '}
            — {resumo}
            {porNome && ` (${porNome})`}
          </li>
        ))}
      </ul>
    </SubsecaoDoFormulario>
  )
}

/**
 * Derives everything on the screen from the current legs, with no local state, so a changed fare
 * or trip count is reflected in costs, cards and notices on the next render.
 */
function Rota({ ficha }: PropsDaAba) {
  const { vale } = ficha
  const { tabela, integracoes, trechos, mudar, mudarTrechos, aplicar, guardar, aprovar } = useVale(ficha)
  const { cobrancas, avisos } = cobrancasDaRota(trechos, tabela, integracoes)
  // Resolved for all legs together, because an integration can move the payment of one leg to the
  // card of another; the rows then pick theirs by leg id.
  const cartoes = cartoesDosTrechos({ trechos, tabela, integracoes })
  const custoDia = somaDasCobrancas(cobrancas)
  // Price with no integration, leg by leg. Legs of 500 and 430 centavos with two trips each add up
  // to 1860; if the charges come to 1720, the saving line appears. When both totals are equal, it
  // stays hidden.
  const cheio = trechos.reduce((soma, trecho) => soma + valorDoTrecho(trecho, tabela) * trecho.viagensDia, 0)
  // Charges without a system vanish in the flatMap, and the Set keeps the first of each name: 'A',
  // none, 'B', 'A' becomes ['A', 'B']. The card panels use these names as keys, so the repeats
  // must go.
  const sistemas = [...new Set(cobrancas.flatMap(({ sistema }) => sistema ?? []))]
  // Não poder usar uma integração só interessa a quem a usaria nesta rota.
  const negadas = integracoes.negadas.filter(({ id }) => {
    // An integration that is not found, or that lists no fares, yields an empty list and so never
    // produces a notice.
    const tarifas = ficha.parametros.integracoesVT?.find(integracao => integracao?.id === id)?.tarifaIds ?? []
    // It takes two legs with fares of the integration for the refusal to matter. One leg has
    // nothing to combine with, and legs with a loose value do not count because they have no fare
    // id.
    return trechos.filter(({ tarifaId }) => tarifaId && tarifas.includes(tarifaId)).length > 1
  })
  const { rotaProposta } = vale
  // Row edits match legs by reference, so the objects in trechos must be the same ones that the
  // rows received. The blank choice in the day selector is stored as null, which means following
  // the work schedule. For the cards, pedeCadastro looks at integrations that demand registration
  // and have no programa.
  return (
    <SecaoDoFormulario
      id="vale-transporte"
      titulo="Vale-transporte"
      descricao="O trajeto de casa ao posto: cada trecho com a sua tarifa e o cartão em que se paga."
    >
      {rotaProposta && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={aprovar}>
              Aprovar
            </Botao>
          }
        >
          Rota nova proposta{rotaProposta.motivo === 'endereco-mudou' && ' porque o endereço mudou'}:{' '}
          <b>{rotaProposta.resumo}</b>
        </Aviso>
      )}
      <RotaAtual vale={vale} custoDia={custoDia} aoManter={() => mudar({ rotaDesatualizada: false })} />
      <TracarRota ficha={ficha} tabela={tabela} integracoes={integracoes} aoAplicar={aplicar} aoGuardar={guardar} />
      {trechos.map((trecho, i) => (
        <LinhaDoTrecho
          key={trecho.id}
          trecho={trecho}
          numero={i + 1}
          tabela={tabela}
          cartao={cartoes.get(trecho.id)}
          mudar={parte => mudarTrechos(trechos.map(outro => (outro === trecho ? { ...trecho, ...parte } : outro)))}
          remover={() => mudarTrechos(trechos.filter(outro => outro !== trecho))}
        />
      ))}
      <BotaoAdicionar onClick={() => mudarTrechos([...trechos, trechoNovo()])}>Trecho</BotaoAdicionar>
      <CampoForm
        label="Dias de vale por mês"
        hint="Para quem só usa o transporte em parte dos dias de trabalho."
        className="max-w-xs"
      >
        <Selecao
          value={vale.diasMesOverride ? String(vale.diasMesOverride) : ''}
          vazio="Os da escala"
          opcoes={DIAS_DE_UM_MES}
          aoEscolher={dias => mudar({ diasMesOverride: Number(dias) || null })}
        />
      </CampoForm>
      {custoDia < cheio && (
        <p className="text-sm text-slate-600 tabular-nums">
          Com a integração, {formatarCentavos(custoDia)} por dia em vez de {formatarCentavos(cheio)}.
        </p>
      )}
      {[...negadas.map(({ nome, frase }) => `${nome}: ${frase}`), ...integracoes.avisos, ...avisos].map(aviso => (
        <p key={aviso} className="text-xs text-slate-600">
          {aviso}
        </p>
      ))}
      {sistemas.length > 0 && (
        <SubsecaoDoFormulario titulo="Cartões desta rota">
          <CartoesDaRota
            sistemas={sistemas}
            cartoes={registrosDe(vale.cartoes)}
            hoje={hoje()}
            pedeCadastro={registrosDe(ficha.parametros.integracoesVT).some(
              ({ exigeCadastro, programa }) => exigeCadastro && !programa,
            )}
            aoMudar={novos => mudar({ cartoes: novos })}
          />
        </SubsecaoDoFormulario>
      )}
      <RotasDasCoberturas ficha={ficha} remover={rotasPorPosto => mudar({ rotasPorPosto })} />
      <Historico {...vale} />
    </SecaoDoFormulario>
  )
}

/**
 * The disabled fieldset blocks the native controls of the whole route section at once for those
 * who may not edit. Remote work stays outside it, since it hides its own button, and it also
 * appears when the voucher is not in use.
 */
export const ValeTransporteDaFicha = ({ ficha }: PropsDaAba) => (
  <>
    {ficha.form.usaVT && (
      <SecaoDaPagina>
        <fieldset disabled={!ficha.pode.editar}>
          <Rota ficha={ficha} />
        </fieldset>
      </SecaoDaPagina>
    )}
    <TrabalhoRemotoDaFicha ficha={ficha} />
  </>
)
