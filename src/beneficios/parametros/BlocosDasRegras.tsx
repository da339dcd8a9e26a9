/*
 * Draws the two parameter blocks about benefits: the discounts taken from the vouchers and the
 * settings of the benefit order. The fields show the draft in `form` and answer an edit by calling
 * `mudar` with a partial object holding just the key that changed. The choice about missed punches
 * also reads the stored `config`, because it has to tell a real change from a return to the mode
 * already saved.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { BlocoDosParametros } from '@/folha/parametros/tela/BlocoDosParametros'
import { NumeroDoParametro } from '@/folha/parametros/tela/campos'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import { useAuth } from '@/sessao/contexto'
import { type EmpresaDoCabecalho, useEmpresa } from '@/sessao/empresa'
import { TETO_LEGAL_DO_VT_PCT } from '../transporte/regraDeDesconto'
import { type ModoDaFaltaDoPonto, modoDaFaltaDoPonto, registroDoModoDaFalta } from './faltaDoPonto'
import { LIMITES_DO_PEDIDO, type ParametrosDoPedido, parametrosDoPedidoBeneficio } from './parametrosDoPedidoBeneficio'

type PropsDasEmpresas = PropsDaAba & { empresas: readonly EmpresaDoCabecalho[] }

const SEM_EMPRESA = <NotaDoFormulario>Nenhuma empresa cadastrada.</NotaDoFormulario>

/**
 * The patch names only the company that was switched, so `mudar` has to merge it into the draft:
 * replacing `patPorEmpresa` whole would drop the other companies. A company with no entry shows as
 * not enrolled.
 */
const EmpresasNoPat = ({ form, mudar, empresas }: PropsDasEmpresas) => (
  <div>
    {!empresas.length && SEM_EMPRESA}
    {empresas.map(({ id, nome }) => (
      <LinhaDeMarcar
        key={id}
        role="switch"
        checked={form.patPorEmpresa?.[id] === true}
        aoMudar={inscrita => mudar({ patPorEmpresa: { [id]: inscrita } })}
      >
        {nome} está inscrita no PAT
      </LinhaDeMarcar>
    ))}
  </div>
)

/**
 * Each company gets a pair of radios, one for false and one for true. The stored value is reduced
 * to a boolean first, so a company with no entry gives false and has the full salary marked. The
 * company id in `name` keeps the pairs apart; with a shared name, marking one company would unmark
 * another.
 */
const SalarioDoTeto = ({ form, mudar, empresas }: PropsDasEmpresas) => (
  <>
    {!empresas.length && SEM_EMPRESA}
    {empresas.map(({ id, nome }) => (
      <div key={id} role="radiogroup" aria-label={nome} className="flex flex-wrap items-center gap-x-5 text-sm">
        <span className="min-w-0 flex-1 basis-64 font-medium text-slate-900">{nome}</span>
        {[false, true].map(proporcional => (
          <label key={String(proporcional)} className="alvo flex items-center gap-2 text-slate-800">
            <input
              type="radio"
              name={`teto-do-vt-${id}`}
              checked={(form.tetoVtProporcionalPorEmpresa?.[id] === true) === proporcional}
              onChange={() => mudar({ tetoVtProporcionalPorEmpresa: { [id]: proporcional } })}
              className="size-4 accent-marca-600"
            />
            {proporcional ? ' proporcional aos dias do mês' : ' salário cheio'}
          </label>
        ))}
      </div>
    ))}
  </>
)

/**
 * `as const` keeps each `valor` as a literal, so the chosen card can be typed as one of the two
 * modes instead of any string.
 */
const MODOS_DA_FALTA = [
  {
    valor: 'pedido',
    titulo: 'Já no pedido do mês',
    ajuda: 'Os dias de escala sem batida até a data do pedido saem do vale que se está comprando.',
  },
  {
    valor: 'fechamento',
    titulo: 'No fechamento',
    ajuda: 'O pedido não os tira. Conferido o ponto, a conta corrente acerta a diferença no pedido seguinte.',
  },
] as const

/**
 * Works with two modes at once: the one in the draft, which the cards show, and the one already
 * stored, against which a click is compared.
 */
function FaltaQueSoApareceNoPonto({ form, mudar }: PropsDaAba) {
  const { ator } = useAuth()
  const { config } = useParametrosDP()
  const guardado = config.beneficioFaltaDoPonto
  const modoGuardado = modoDaFaltaDoPonto(config)
  const modo = modoDaFaltaDoPonto(form)
  // The record is built from the stored one, not from the draft, so clicking back and forth before
  // saving adds at most one history entry. With 'fechamento' stored, choosing 'pedido' creates a
  // record signed by the current user, and choosing 'fechamento' again sends undefined in its
  // place. Undefined is also sent while there is no `ator` to sign the change.
  const escolher = (novo: ModoDaFaltaDoPonto) =>
    mudar({
      beneficioFaltaDoPonto:
        ator && novo !== modoGuardado ? registroDoModoDaFalta(guardado, novo, ator, agoraEmISO()) : undefined,
    })
  // The note under the cards follows the draft, while the last-change line follows the stored
  // mode, so a click not yet saved never appears under the name and date of the previous author.
  return (
    <>
      <CartoesDeOpcao
        rotulo="Descontar do vale a falta que só aparece no ponto"
        valor={modo}
        opcoes={MODOS_DA_FALTA}
        aoMudar={escolher}
      />
      {modo === 'pedido' ? (
        <NotaDoFormulario tom="atencao">
          Risco: se a pessoa trabalhou e só não bateu (celular sem bateria, esquecimento, ajuste não lançado), o vale
          sai a menos e volta pela conta corrente no mês seguinte, depois que o ponto for ajustado.
        </NotaDoFormulario>
      ) : (
        <NotaDoFormulario>
          Nos dois modos, o pedido avisa quem tem dia sem batida no mês, para o ponto ser conferido antes do fechamento.
        </NotaDoFormulario>
      )}
      {guardado?.porNome && (
        <NotaDoFormulario>
          Última mudança: {guardado.porNome}
          {guardado.em && ` em ${diaBr(guardado.em)}`}
          {modoGuardado === 'pedido' ? ' (já no pedido do mês).' : ' (no fechamento).'}
        </NotaDoFormulario>
      )}
    </>
  )
}

/**
 * The key type ties each row to a field of `ParametrosDoPedido`; the same key picks the value, the
 * limits and the name in the patch. A new row therefore also needs its entry in
 * `LIMITES_DO_PEDIDO`.
 */
const CAMPOS_DO_PEDIDO: readonly [campo: keyof ParametrosDoPedido, rotulo: string, dica: string][] = [
  ['creditoDiaPadrao', 'Crédito até o dia', 'Do mês de uso, quando a convenção não marca outro.'],
  ['avisoDiasUteis', 'Avisar antes (dias úteis)', 'Contados do último dia para enviar o pedido.'],
  ['variacaoAvisoPct', 'Variação que pede atenção (%)', 'De um mês para o outro, nos relatórios.'],
  ['vtAcimaDoSalarioPct', 'VT acima do salário (%)', 'Quem passa disso é listado. Aviso, não trava.'],
]

/**
 * The VT percentage is held to the legal ceiling twice: a missing or higher value in the draft is
 * shown as the ceiling, and the field accepts nothing above it. Showing the ceiling does not
 * change the draft; only an edit does.
 */
export function BlocosDasRegras(props: PropsDaAba) {
  const { form, mudar } = props
  // `toSorted` returns a new array, so the list shared through `useEmpresa` keeps its own order.
  const empresas = useEmpresa().empresasVisiveis.toSorted((a, b) => compararTexto(a.nome, b.nome))
  // The order fields read the normalised parameters instead of the raw draft, so a missing or
  // unacceptable value shows as the one that really applies: a credit day of 29 appears as 1.
  const pedido = parametrosDoPedidoBeneficio(form)
  return (
    <>
      <BlocoDosParametros id="descontos-dos-vales" titulo="Descontos dos vales">
        <GradeDoFormulario>
          <NumeroDoParametro
            rotulo="Desconto do VT (% do salário)"
            dica={`A lei permite até ${TETO_LEGAL_DO_VT_PCT}%. A convenção pode marcar menos.`}
            valor={Math.min(form.vtDescontoPct ?? TETO_LEGAL_DO_VT_PCT, TETO_LEGAL_DO_VT_PCT)}
            aoMudar={vtDescontoPct => mudar({ vtDescontoPct })}
            de={0}
            ate={TETO_LEGAL_DO_VT_PCT}
            casas={2}
          />
        </GradeDoFormulario>
        <SubsecaoDoFormulario
          titulo="Salário em que se mede o teto do vale-transporte"
          descricao="Só faz diferença no mês em que a pessoa entra ou sai."
        >
          <SalarioDoTeto {...props} empresas={empresas} />
        </SubsecaoDoFormulario>
        <SubsecaoDoFormulario
          titulo="Programa de Alimentação do Trabalhador (PAT)"
          descricao="Na empresa inscrita, o desconto do VR e do VA não pode passar de 20% do benefício."
        >
          <EmpresasNoPat {...props} empresas={empresas} />
        </SubsecaoDoFormulario>
      </BlocoDosParametros>
      <BlocoDosParametros id="pedido-de-beneficio" titulo="Pedido de benefício">
        <GradeDoFormulario minimo="18rem">
          {CAMPOS_DO_PEDIDO.map(([campo, rotulo, dica]) => (
            <NumeroDoParametro
              key={campo}
              rotulo={rotulo}
              dica={dica}
              valor={pedido[campo]}
              aoMudar={valor => mudar({ pedidoBeneficio: { [campo]: valor } })}
              de={LIMITES_DO_PEDIDO[campo].de}
              ate={LIMITES_DO_PEDIDO[campo].ate}
            />
          ))}
        </GradeDoFormulario>
        <FaltaQueSoApareceNoPonto {...props} />
      </BlocoDosParametros>
    </>
  )
}
