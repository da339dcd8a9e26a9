/*
 * Supplies the less used filters of the invoice list, some as data for the common filter bar and
 * some as fields of their own. All of them report through `mudar` and read their value back from
 * `filtros`. Two fields also keep local state, because the address cannot hold what the person has
 * just done: the kind of date chosen before there is a period, and the amount still being typed.
 */
import { useState } from 'react'
import { chavesDe } from '@/data/empresa/chavesDe'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoDeFiltro, ListaDoFiltro } from '@/data/ui/listas/filtros'
import type { Filtro, OpcaoDeFiltro, Opcoes } from '@/data/ui/listas/opcoes'
import { rotulosDaIdade } from '../../fatura/vencimento'
import {
  FILTROS_DE_CADASTRO,
  FILTROS_DE_SIM_OU_NAO,
  type FiltroDeCadastro,
  type FiltrosDaCentral,
  TIPOS_DE_DATA,
} from '../filtrosDaCentral'
import { ROTULOS_DO_TIPO_DE_ORIGEM, type TipoDeOrigem } from '../origemDaFatura'
import type { Lista } from './useListaDeFaturas'

type Props = Pick<Lista, 'filtros' | 'mudar'> & { opcoes: Record<FiltroDeCadastro, OpcaoDeFiltro[]> }

/**
 * The month of reference is the default, so it leaves the options and its label becomes the text
 * of the empty choice.
 */
const { competencia: PELA_COMPETENCIA, ...OUTRAS_DATAS } = TIPOS_DE_DATA

/** Os que só aparecem em "Mais filtros", ou quando estão em uso. */
export function outrosFiltros({ filtros, mudar, opcoes }: Props): Filtro[] {
  // One shape serves all these filters because each holds a single value. The computed key makes
  // choosing X under `posto` call `mudar({ posto: X })`, and the empty choice clears the field.
  const filtro = (campo: keyof FiltrosDaCentral, rotulo: string, dele: Opcoes, ordenar = false) => ({
    rotulo,
    ordenar,
    valor: String(filtros[campo]),
    opcoes: dele,
    aoMudar: (id: string) => mudar({ [campo]: id }),
  })
  return [
    ...(['contrato', 'posto', 'centro', 'categoria', 'cobrador'] as const).map(campo =>
      filtro(campo, FILTROS_DE_CADASTRO[campo], opcoes[campo], true),
    ),
    ...chavesDe(FILTROS_DE_SIM_OU_NAO).map(campo => {
      // The label sits in the same object as the choices, so it is separated first; otherwise it
      // would be offered as an option.
      const { rotulo, ...escolhas } = FILTROS_DE_SIM_OU_NAO[campo]
      return filtro(campo, rotulo, escolhas)
    }),
    filtro('aging', 'Atraso', rotulosDaIdade),
  ]
}

export function MaisFiltros({ filtros, mudar }: Omit<Props, 'opcoes'>) {
  // Sem um período, o endereço não guarda a que data ele se refere.
  const [escolhida, setEscolhida] = useState(filtros.data)
  // With a period in use the address decides; without one, the local choice does. Pick the due
  // date first and the dates later: the choice waits in `escolhida`, and filling in "De" sends the
  // date and the kind together.
  const data = filtros.de || filtros.ate ? filtros.data : escolhida
  return (
    <>
      <ListaDoFiltro
        rotulo="Origem"
        todos="Todas"
        valor={filtros.origens.at(-1) ?? ''}
        opcoes={ROTULOS_DO_TIPO_DE_ORIGEM}
        aoMudar={id => mudar({ origens: id ? [...filtros.origens, id as TipoDeOrigem] : [] })}
      />
      <ListaDoFiltro
        rotulo="Período pela data de"
        todos={PELA_COMPETENCIA}
        valor={data === 'competencia' ? '' : data}
        opcoes={OUTRAS_DATAS}
        aoMudar={id => {
          // The empty choice stands for the default, which has no option of its own.
          const nova = (id || 'competencia') as typeof data
          // Kept locally as well as sent, so the selector still shows the choice when there is no
          // period to carry it.
          setEscolhida(nova)
          mudar({ data: nova })
        }}
      />
      <CampoDeFiltro nome="De">
        <CampoData value={filtros.de} aoCompletar={de => mudar({ de, data })} />
      </CampoDeFiltro>
      <CampoDeFiltro nome="Até">
        <CampoData value={filtros.ate} aoCompletar={ate => mudar({ ate, data })} />
      </CampoDeFiltro>
      <LimiteDoValor nome="Bruto a partir de" valor={filtros.valorMin} aoMudar={valorMin => mudar({ valorMin })} />
      <LimiteDoValor nome="Bruto até" valor={filtros.valorMax} aoMudar={valorMax => mudar({ valorMax })} />
    </>
  )
}

interface PropsDoLimite {
  nome: string
  valor: number | null
  /**
   * Receives centavos, or null for no limit.
   */
  aoMudar: (centavos: number | null) => void
}

/** O endereço muda um instante depois da tecla: o campo guarda o seu próprio valor, para não perder algarismos. */
function LimiteDoValor({ nome, valor, aoMudar }: PropsDoLimite) {
  // Null means nobody is typing, and the field shows the value from the address. Leaving the field
  // returns it to null; React's blur event bubbles, so the fieldset catches it from the input
  // inside.
  const [digitado, setDigitado] = useState<number | null>(null)
  return (
    <fieldset className="contents" onBlur={() => setDigitado(null)}>
      <CampoDeFiltro nome={nome}>
        <CampoDinheiro
          valueCents={digitado ?? valor}
          aoMudar={centavos => {
            setDigitado(centavos)
            // Zero becomes null, so emptying the field removes the limit instead of filtering by
            // an amount of zero. The field itself still shows the zero, because `??` falls through
            // only on null or undefined.
            aoMudar(centavos || null)
          }}
        />
      </CampoDeFiltro>
    </fieldset>
  )
}
