/*
 * Edits the part of a jornada that ties it to the calendar and describes the result below the
 * field. The type of distribution picks the input: a base date for 'plantao', days off for
 * 'folgas', and none otherwise, when just the note remains.
 */
import type { ReactNode } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { folgasDoPadrao, tipoDeDistribuicao } from '../jornada/escala'
import { descricaoDoPadrao } from '../jornada/textosDaEscala'
import type { Jornada } from '../tipos'
import { CampoDasFolgas } from './campos'

interface Props {
  jornada: Jornada
  hoje: Dia
  erro?: ReactNode
  /**
   * Receives the changed field alone, such as { diaBase }, so the caller must merge it into the
   * jornada it holds.
   */
  aoMudar: (mudanca: Jornada) => void
}

/** O que prende a escala ao calendário: o dia-base de um ciclo, ou as folgas da semana. */
export function PadraoDaLotacao({ jornada, hoje, erro, aoMudar }: Props) {
  const distribuicao = tipoDeDistribuicao(jornada.tipoJornada)
  // falta turns the note into a warning; an empty regra or proximo is dropped from its text.
  const { regra, proximo, falta } = descricaoDoPadrao(jornada, hoje)
  return (
    <>
      {distribuicao === 'plantao' && (
        <CampoForm label="Dia-base" error={erro} hint="O primeiro dia de trabalho de um ciclo." className="sm:w-64">
          <CampoData value={jornada.diaBase ?? ''} aoMudar={diaBase => aoMudar({ diaBase })} />
        </CampoForm>
      )}
      {distribuicao === 'folgas' && (
        <CampoDasFolgas
          valor={[...folgasDoPadrao(jornada)]}
          erro={erro}
          aoMudar={diasFolga => aoMudar({ diasFolga })}
        />
      )}
      <NotaDoFormulario tom={falta ? 'atencao' : 'neutro'}>
        {[regra, proximo].filter(Boolean).join(' · ')}
      </NotaDoFormulario>
    </>
  )
}
