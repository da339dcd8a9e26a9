/*
 * Offers the damaged parts of a car as tick boxes, so that a maintenance record can say which were
 * repaired. One component takes its options from the known state of the car, the other from the
 * parts already recorded at closing. Both draw the same list, and the ticks live in the parent
 * form, which receives a new array on each change.
 */
import { useDoc } from '@/data/leituras/ganchos'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { lerEstadoConhecido } from '../regras/estadoConhecido'
import { IDS_DAS_PARTES, PARTES_DO_VEICULO, type ParteId } from '../regras/partesDoVeiculo'
import { avariaEscrita } from './manutencao'

interface Props {
  veiculoId: string
  /** Quando se consertou; vazia, é agora. */
  em?: string
  partes: readonly ParteId[]
  aoMudar: (partes: ParteId[]) => void
}

interface PropsDaEscolha {
  opcoes: readonly { parte: ParteId; nome: string }[]
  marcadas: readonly ParteId[]
  hint?: string | false
  aoMudar: (partes: ParteId[]) => void
}

function OQueFoiConsertado({ opcoes, marcadas, hint, aoMudar }: PropsDaEscolha) {
  return (
    <GrupoForm label="O que foi consertado" hint={hint}>
      {opcoes.map(({ parte, nome }) => (
        <LinhaDeMarcar
          key={parte}
          checked={marcadas.includes(parte)}
          aoMudar={marcada => aoMudar(marcada ? [...marcadas, parte] : marcadas.filter(outra => outra !== parte))}
        >
          {nome}
        </LinhaDeMarcar>
      ))}
    </GrupoForm>
  )
}

/** As avarias que se sabe que o carro tem: a que se conserta deixa de contar, e a próxima na mesma parte é nova. */
export function AvariasConsertadas({ veiculoId, em, partes, aoMudar }: Props) {
  const estado = lerEstadoConhecido(useDoc('frota_estados', veiculoId).data, veiculoId)
  // With no known state this is empty and the component returns null, which is what makes
  // `estado!` hold further down.
  const avariadas = IDS_DAS_PARTES.filter(id => estado?.anterior.partes[id])
  // Drops parts checked after the repair: for a repair on the 10th, a part checked on the 12th is
  // left out and one checked on the 8th stays. A part without a check date counts as '' and stays,
  // since '' sorts before any date text.
  const deAntes = avariadas.filter(id => !em || (estado?.conferidasEm[id] ?? '') <= em)
  // Tests avariadas, not deAntes: when all the damage was seen after the repair day, the group
  // still appears, with the hint and no options.
  if (!avariadas.length) return null
  return (
    <OQueFoiConsertado
      hint={deAntes.length < avariadas.length && 'O que uma vistoria viu depois deste dia continua no carro.'}
      opcoes={deAntes.map(parte => ({
        parte,
        nome: avariaEscrita({ parte, avarias: estado!.anterior.partes[parte]!.avarias }),
      }))}
      marcadas={partes}
      aoMudar={aoMudar}
    />
  )
}

/** Depois da baixa só se desmarca: o que se consertou depois é outra manutenção. */
export function ConsertadasPorEngano({
  daBaixa,
  ...escolha
}: Pick<PropsDaEscolha, 'marcadas' | 'aoMudar'> & { daBaixa: readonly ParteId[] }) {
  if (!daBaixa.length) return null
  return (
    <OQueFoiConsertado
      hint="Desmarque o que afinal não se consertou: volta a constar no carro."
      opcoes={daBaixa.map(parte => ({ parte, nome: PARTES_DO_VEICULO[parte].nome }))}
      {...escolha}
    />
  )
}
