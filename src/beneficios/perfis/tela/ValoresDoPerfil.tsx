/*
 * Renders the part of the profile form where the value, the granting unit and the employee
 * discount of VT, VR and VA are edited. Each row derives what it shows from perfil on every render
 * and sends edits up through mudar as partial changes, so no typed value is held here. The local
 * state only records which row has its discount chooser open and which has its legal warning open.
 * The default percentage and the PAT condition come from config and are worked out once for the
 * three rows.
 */
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { juntarClasses } from '@/data/texto/basico'
import { percentualEmTexto } from '@/data/texto/numeros'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { Beneficio } from '../../compraDeBeneficio'
import {
  avisosDaRegraDeDesconto,
  ehNumero,
  regraDeDescontoNoPerfil,
  rotuloDaRegraDeDesconto,
  TETO_LEGAL_DO_VT_PCT,
} from '../../transporte/regraDeDesconto'
import { VALES_DO_PERFIL, valeNoMes, valorDoVale } from '../valoresDoPerfil'
import type { PropsDoPerfil } from './campos'
import { AvisosDoDesconto, EscolhaDoDesconto } from './DescontoDaPessoa'

/**
 * Read as the tooltip of the row's name; it explains to the user when the profile's value applies
 * and takes no part in a calculation.
 */
const ALCANCE: Record<Beneficio, string> = {
  VT: 'vale para toda ficha sem rota traçada, com ou sem convenção.',
  VR: 'vale sem convenção, ou quando a convenção da pessoa não prevê VR.',
  VA: 'vale sem convenção, ou quando a convenção não prevê VA (a empresa dá por liberalidade). Zero = não dá.',
}

const COLUNAS =
  'grid grid-cols-[7rem_minmax(0,1fr)] items-center gap-2 @lg:grid-cols-[1.5rem_7.5rem_11rem_minmax(0,1fr)]'

interface Props extends PropsDoPerfil {
  config: ParametrosDoDp
}

export function ValoresDoPerfil({ perfil, mudar, config }: Props) {
  // Holding one vale instead of a flag per row means that opening a chooser closes the one in
  // another row. The warning has its own state, so both panels can be open at once.
  const [escolhendo, setEscolhendo] = useState<Beneficio | null>(null)
  const [avisando, setAvisando] = useState<Beneficio | null>(null)
  // A configured 0 should survive, which is why the value is tested as a number instead of with a
  // plain fallback on falsy values.
  const pctPadrao = ehNumero(config.vtDescontoPct) ? config.vtDescontoPct : TETO_LEGAL_DO_VT_PCT
  // One company marked true is enough, since a profile is not tied here to a single company.
  const noPat = Object.values(config.patPorEmpresa ?? {}).includes(true)

  // Called as a plain function inside map, not mounted as a component, so it shares the state
  // above and must not call hooks itself.
  function linha(vale: Beneficio) {
    // Gives the profile's field names for this vale, so the same inputs write different keys: a
    // new amount in the VA row becomes { vaValorCentavos: 30000 }.
    const campos = VALES_DO_PERFIL[vale]
    const { centavos, unidade } = valorDoVale(perfil, vale)
    const regra = regraDeDescontoNoPerfil(perfil, vale)
    const descricao = rotuloDaRegraDeDesconto(regra) ?? `padrão: ${percentualEmTexto(pctPadrao)} do salário-base`
    // Warnings for VR and VA are raised only when some company is in the PAT; VT is checked
    // regardless. The rule is weighed against a month's benefit, so 2500 cents a day over 22 days
    // goes in as 55000. An empty list hides both the warning button and its panel, even if
    // avisando still names this vale.
    const avisos =
      vale === 'VT' || noPat ? avisosDaRegraDeDesconto(vale, regra, { beneficioCentavos: valeNoMes(perfil, vale) }) : []
    return (
      <div key={vale} className={COLUNAS}>
        <span
          title={`${campos.nome}: ${ALCANCE[vale]}`}
          className="text-sm font-semibold text-slate-900 @max-lg:col-span-full @max-lg:mt-2"
        >
          <span className="@max-lg:hidden">{vale}</span>
          <span className="@lg:hidden">{campos.nome}</span>
        </span>
        <CampoDinheiro
          aria-label={`Valor do ${vale}`}
          valueCents={centavos}
          aoMudar={novo => mudar({ [campos.valor]: novo })}
        />
        <Selecao
          aria-label={`Concessão do ${vale}`}
          value={unidade}
          aoEscolher={valor => mudar({ [campos.unidade]: valor === 'mes' ? 'mes' : 'dia' })}
          opcoes={{ dia: 'por dia trabalhado', mes: 'mês (fixo)' }}
        />
        <div className="flex min-w-0 gap-1 @max-lg:col-span-full">
          <button
            type="button"
            aria-label={`Desconto da pessoa no ${vale}: ${descricao}. Tocar para mudar`}
            aria-expanded={escolhendo === vale}
            onClick={() => setEscolhendo(escolhendo === vale ? null : vale)}
            className={juntarClasses(
              'alvo min-w-0 flex-1 truncate rounded-md border border-slate-300 px-3 text-left text-sm enabled:hover:bg-slate-50',
              regra ? 'text-slate-900' : 'text-slate-500',
            )}
          >
            {descricao}
          </button>
          {avisos.length > 0 && (
            <button
              type="button"
              title="Esta escolha passa do que a lei diz — tocar para ver o porquê"
              aria-label={`Aviso sobre o desconto do ${vale}: passa do que a lei diz. Tocar para ver o porquê`}
              aria-expanded={avisando === vale}
              onClick={() => setAvisando(avisando === vale ? null : vale)}
              className="alvo rounded-md px-2.5 text-amber-700 hover:bg-amber-50"
            >
              <TriangleAlert aria-hidden size={16} />
            </button>
          )}
        </div>
        {escolhendo === vale && (
          <EscolhaDoDesconto
            perfil={perfil}
            mudar={mudar}
            vale={vale}
            pctPadrao={pctPadrao}
            aoFechar={() => setEscolhendo(null)}
          />
        )}
        {avisando === vale && avisos.length > 0 && <AvisosDoDesconto vale={vale} avisos={avisos} />}
      </div>
    )
  }

  // The headings are hidden from screen readers because the controls carry their own labels.
  // col-start-2 skips the name column, which has no heading.
  return (
    <div className="@container flex flex-col gap-2">
      <div aria-hidden className={juntarClasses(COLUNAS, 'text-xs font-medium text-slate-600 @max-lg:hidden')}>
        <span className="col-start-2">Valor</span>
        <span>Concessão</span>
        <span>Desconto da pessoa</span>
      </div>
      {(['VT', 'VR', 'VA'] as const).map(linha)}
      <NotaDoFormulario>
        VR e VA valem para quem não tem convenção e completam o que a convenção não prevê. O VT vale para toda ficha sem
        rota traçada; sem escolha, o desconto dele é o padrão de Parâmetros DP → Vale-transporte. Valor zero = o perfil
        não dá aquele benefício.
      </NotaDoFormulario>
    </div>
  )
}
