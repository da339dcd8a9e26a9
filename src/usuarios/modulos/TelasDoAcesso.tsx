import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SeletorModulos, type TelasDoGrupo } from './SeletorModulos'

interface TelasMarcadas {
  modulos: string[]
  casasPermitidas: string[]
  recebeAlertasEventos: boolean
  campoNoComputador: boolean
}

interface Props {
  marcadas: TelasMarcadas
  mudar: (mudanca: Partial<TelasMarcadas>) => void
  doGrupo?: TelasDoGrupo
}

/** O que uma pessoa ou um grupo abre, e onde. */
export const TelasDoAcesso = ({ marcadas, mudar, doGrupo }: Props) => (
  <>
    <SeletorModulos
      modulos={marcadas.modulos}
      aoMudar={modulos => mudar({ modulos })}
      casas={marcadas.casasPermitidas}
      aoMudarCasas={casasPermitidas => mudar({ casasPermitidas })}
      alertas={marcadas.recebeAlertasEventos}
      aoMudarAlertas={recebeAlertasEventos => mudar({ recebeAlertasEventos })}
      doGrupo={doGrupo}
    />
    <LinhaDeMarcar
      checked={marcadas.campoNoComputador}
      aoMudar={campoNoComputador => mudar({ campoNoComputador })}
      detalhe="Sem isto, o App de Campo só abre no celular."
    >
      Usa o App de Campo também no computador
    </LinhaDeMarcar>
  </>
)
