/*
 * Joins the module picker to the checkbox for using the field app on a computer. It keeps no
 * state: the values come in marcadas, and an edit calls mudar with just the field that changed,
 * which the caller has to merge into the rest.
 */
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { Grupo } from '@/sessao/tipos'
import { SeletorModulos, type TelasDoGrupo } from './SeletorModulos'

interface TelasMarcadas {
  modulos: string[]
  casasPermitidas: string[]
  /**
   * Absent means not chosen for the person, and then the group's flag counts; false is a choice of
   * its own and must not be treated as absent.
   */
  recebeAlertasEventos?: boolean
  campoNoComputador: boolean
}

interface Props {
  marcadas: TelasMarcadas
  mudar: (mudanca: Partial<TelasMarcadas>) => void
  doGrupo?: TelasDoGrupo
  /** O da pessoa, de que vale o que nela não se escolhe. */
  grupo?: Pick<Grupo, 'nome' | 'permissoes'> | null
}

/** O que uma pessoa ou um grupo abre, e onde. */
export function TelasDoAcesso({ marcadas, mudar, doGrupo, grupo }: Props) {
  // A missing group, permission set or flag gives false. When true, the checkbox is on and locked
  // whatever marcadas says, and grupo is sure to exist for the text that names it.
  const noComputadorPeloGrupo = grupo?.permissoes?.campoNoComputador === true
  return (
    <>
      <SeletorModulos
        modulos={marcadas.modulos}
        aoMudar={modulos => mudar({ modulos })}
        casas={marcadas.casasPermitidas}
        aoMudarCasas={casasPermitidas => mudar({ casasPermitidas })}
        alertas={marcadas.recebeAlertasEventos}
        aoMudarAlertas={recebeAlertasEventos => mudar({ recebeAlertasEventos })}
        doGrupo={doGrupo}
        grupo={grupo}
      />
      <LinhaDeMarcar
        checked={marcadas.campoNoComputador || noComputadorPeloGrupo}
        disabled={noComputadorPeloGrupo}
        aoMudar={campoNoComputador => mudar({ campoNoComputador })}
        detalhe={noComputadorPeloGrupo ? `vem do grupo ${grupo!.nome}` : 'Sem isto, o App de Campo só abre no celular.'}
      >
        Usa o App de Campo também no computador
      </LinhaDeMarcar>
    </>
  )
}
