import { useDoc } from '@/data/leituras/ganchos'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { lerEstadoConhecido } from '../regras/estadoConhecido'
import { IDS_DAS_PARTES, type ParteId } from '../regras/partesDoVeiculo'
import { avariaEscrita } from './manutencao'

interface Props {
  veiculoId: string
  /** Quando se consertou; vazia, é agora. */
  em?: string
  partes: readonly ParteId[]
  aoMudar: (partes: ParteId[]) => void
}

/** As avarias que se sabe que o carro tem: a que se conserta deixa de contar, e a próxima na mesma parte é nova. */
export function AvariasConsertadas({ veiculoId, em, partes, aoMudar }: Props) {
  const estado = lerEstadoConhecido(useDoc('frota_estados', veiculoId).data, veiculoId)
  const avariadas = IDS_DAS_PARTES.filter(id => estado?.anterior.partes[id])
  const deAntes = avariadas.filter(id => !em || (estado?.conferidasEm[id] ?? '') <= em)
  if (!avariadas.length) return null
  return (
    <GrupoForm
      label="O que foi consertado"
      hint={deAntes.length < avariadas.length && 'O que uma vistoria viu depois deste dia continua no carro.'}
    >
      {deAntes.map(parte => (
        <LinhaDeMarcar
          key={parte}
          checked={partes.includes(parte)}
          aoMudar={marcada => aoMudar(marcada ? [...partes, parte] : partes.filter(outra => outra !== parte))}
        >
          {avariaEscrita({ parte, avarias: estado!.anterior.partes[parte]!.avarias })}
        </LinhaDeMarcar>
      ))}
    </GrupoForm>
  )
}
