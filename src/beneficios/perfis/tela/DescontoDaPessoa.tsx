/*
 * Lets the user choose how much of a VT, VR or VA is charged to the person, and shows the warnings
 * about that choice. The rule is read from the profile, a card or field produces a new rule, and
 * that goes back through mudar as a change to the profile. The component keeps no state of its
 * own, so what it shows follows the profile it receives.
 */
import { percentualEmTexto } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Beneficio } from '../../compraDeBeneficio'
import type { BaseDoDesconto, RegraDeDesconto } from '../../tipos'
import { BASES_DE_DESCONTO, regraDeDescontoNoPerfil, TETO_LEGAL_DO_VT_PCT } from '../../transporte/regraDeDesconto'
import { descontoNoPerfil, VALES_DO_PERFIL } from '../valoresDoPerfil'
import { CampoDoPercentual, type PropsDoPerfil } from './campos'

const BASES = BASES_DE_DESCONTO.map(({ base, rotulo, explicacao }) => ({
  valor: base,
  titulo: rotulo,
  ajuda: explicacao,
}))

/**
 * "padrao" is not a base of calculation: it stands for having no rule in the profile, and it is
 * offered only for VT.
 */
const opcaoPadrao = (pct: number) => ({
  valor: 'padrao' as const,
  titulo: `padrão de Parâmetros DP (${percentualEmTexto(pct)} do salário-base)`,
  ajuda:
    'O percentual de Parâmetros DP → Vale-transporte, sobre o salário-base, sem passar do custo do vale (a regra da lei).',
})

/**
 * Builds the rule for a newly chosen base, keeping just the field that base uses. Going from a
 * percentage to "fixo" therefore drops the percentage, and coming back starts from the default
 * again.
 */
function regraNaBase(base: BaseDoDesconto | 'padrao', atual: RegraDeDesconto | null, vale: Beneficio) {
  if (base === 'padrao') return null
  if (base === 'nenhum') return { base }
  if (base === 'fixo') return { base, fixoCentavos: atual?.fixoCentavos ?? 0 }
  // A percentage already set survives a change between percentage bases, even when it is 0.
  // Without one, VT on "salario" starts at the legal ceiling and other combinations start at 0.
  return { base, pct: atual?.pct ?? (vale === 'VT' && base === 'salario' ? TETO_LEGAL_DO_VT_PCT : 0) }
}

interface Props extends PropsDoPerfil {
  vale: Beneficio
  pctPadrao: number
  aoFechar: () => void
}

export function EscolhaDoDesconto({ perfil, mudar, vale, pctPadrao, aoFechar }: Props) {
  // Null when the profile has no rule for this vale, in which case neither the amount field nor
  // the percentage field appears.
  const regra = regraDeDescontoNoPerfil(perfil, vale)
  const nome = VALES_DO_PERFIL[vale].nome.toLowerCase()
  // Cards and fields both save through here, so a choice takes effect in the profile at once and
  // "Pronto" merely closes the panel.
  const guardar = (nova: RegraDeDesconto | null) => mudar(descontoNoPerfil(vale, nova))
  return (
    <div className="col-span-full flex flex-col gap-3 rounded-lg bg-slate-50 p-3">
      <p className="text-sm font-semibold text-slate-900">Desconto da pessoa no {nome}</p>
      <CartoesDeOpcao<BaseDoDesconto | 'padrao'>
        rotulo={`Sobre o que se calcula o desconto do ${nome}`}
        valor={regra?.base ?? 'padrao'}
        opcoes={vale === 'VT' ? [opcaoPadrao(pctPadrao), ...BASES] : BASES}
        aoMudar={base => guardar(regraNaBase(base, regra, vale))}
      />
      <div className="flex items-end justify-between gap-3">
        <div className="w-40">
          {regra?.base === 'fixo' && (
            <CampoForm label="Valor por mês">
              <CampoDinheiro
                valueCents={regra.fixoCentavos}
                aoMudar={fixoCentavos => guardar({ base: 'fixo', fixoCentavos })}
              />
            </CampoForm>
          )}
          {regra && regra.base !== 'fixo' && regra.base !== 'nenhum' && (
            <CampoDoPercentual
              rotulo={`Percentual do desconto do ${nome}`}
              valor={regra.pct ?? 0}
              aoMudar={pct => guardar({ base: regra.base, pct })}
            />
          )}
        </div>
        <Botao variante="secundario" onClick={aoFechar}>
          Pronto
        </Botao>
      </div>
    </div>
  )
}

/**
 * Warns without blocking: the advice changes with the vale, citing 6% of the base salary for VT
 * and 20% of the benefit for the others. The texts serve as keys, so they must not repeat.
 */
export const AvisosDoDesconto = ({ vale, avisos }: { vale: Beneficio; avisos: readonly string[] }) => (
  <Aviso className="col-span-full">
    {avisos.map(aviso => (
      <p key={aviso}>{aviso}</p>
    ))}
    <p className="mt-2 font-semibold">O que fazer</p>
    <ul className="list-disc pl-5">
      <li>
        Não trava: o sistema calcula como está escolhido, e a Prévia da Folha mostra o nome de quem passar do teto.
      </li>
      <li>
        Para seguir a lei,{' '}
        {vale === 'VT' ? 'escolha "% do salário-base" com até 6%' : 'deixe o desconto em até 20% do benefício'} — toque
        no campo do desconto.
      </li>
      <li>
        Para manter como está, não é preciso liberar nada: a escolha já vale para quem usa este perfil. Confirme com o
        contador.
      </li>
    </ul>
  </Aviso>
)
