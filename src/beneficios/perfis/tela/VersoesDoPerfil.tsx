/*
 * Shows from which month the profile's values apply, lists the earlier versions and lets the user
 * start a new version or undo the last one. Both actions compute a whole new profile and hand it
 * to trocar, so they change the form being edited and nothing is stored from here. The window
 * works out the new version while the month is being chosen, and salvo supplies the stored values
 * that earlier months must keep.
 */
import { useState } from 'react'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { usuarioAtual } from '@/sessao/atual'
import type { PerfilBeneficio } from '../../tipos'
import { registrosDe } from '../../transporte/valeTransporte'
import {
  type Autoria,
  aplicarCopiaDoPerfil,
  competenciaAtual,
  desfazerUltimaVersaoDoPerfil,
  nomeDoPerfil,
  novaVersaoDoPerfil,
} from '../perfis'
import { comOPassadoSalvo } from '../reajuste'
import { resumoDosValores } from '../valoresDoPerfil'

/**
 * A function and not a constant, so that the user and the time are read at the moment of use. por
 * is undefined when there is no current user.
 */
export const autoriaDeAgora = (): Autoria => ({ por: usuarioAtual()?.uid, em: agoraEmISO() })

interface Props {
  perfil: PerfilBeneficio
  /**
   * The stored copy of the same profile, undefined while the profile exists only on screen.
   */
  salvo: PerfilBeneficio | undefined
  trocar: (perfil: PerfilBeneficio) => void
}

function JanelaDaVersao({ perfil, salvo, trocar, aoFechar }: Props & { aoFechar: () => void }) {
  // Proposes the month after the later of the current one and the profile's start. sort compares
  // text, so this needs months whose text order is also date order; without a start, the current
  // month wins.
  const [mes, setMes] = useState<Mes>(proximaCompetencia([competenciaAtual(), perfil.vigenteDe ?? ''].sort()[1]!))
  // Recomputed on each render so that the main button can be disabled while the chosen month
  // yields no version.
  const novo = novaVersaoDoPerfil(perfil, mes, autoriaDeAgora())
  function abrir() {
    // perfil may already hold unsaved typing, so the past is taken from salvo before the new
    // version goes to the form.
    if (novo) trocar(comOPassadoSalvo(novo, salvo))
    aoFechar()
  }
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Valores novos a partir de…"
      subtitulo={nomeDoPerfil(perfil)}
      principal={{ rotulo: `Começar em ${mesBr(mes)}`, disabled: !novo, aoClicar: abrir }}
    >
      <div className="flex flex-col gap-3">
        <CampoForm label="Primeiro mês">
          <CampoMes de={perfil.vigenteDe && proximaCompetencia(perfil.vigenteDe)} valor={mes} aoMudar={setMes} />
        </CampoForm>
        <NotaDoFormulario>
          Os meses de antes ficam com os valores que estão salvos. O que você digitar no perfil vale deste mês em
          diante, depois de Salvar.
        </NotaDoFormulario>
      </div>
    </Janela>
  )
}

export function VersoesDoPerfil({ perfil, salvo, trocar }: Props) {
  // The window is mounted only while this is true, so each opening starts again from a freshly
  // proposed month.
  const [abrindo, setAbrindo] = useState(false)
  // The undone profile is computed ahead of the click, and its absence is what hides the undo
  // button.
  const desfeito = desfazerUltimaVersaoDoPerfil(perfil)
  // Earlier versions are listed from the last to the first. toReversed returns a new array, so
  // perfil.anteriores keeps its order, and each copy is applied over perfil to summarise its
  // values.
  return (
    <div className="flex flex-col gap-1 rounded-lg bg-slate-50 px-3 py-2 text-sm">
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 basis-48 text-slate-700">
          {perfil.vigenteDe
            ? `Estes valores valem a partir de ${mesBr(perfil.vigenteDe)}.`
            : 'Estes valores valem para todos os meses.'}
        </p>
        <Botao variante="escritorio" onClick={() => setAbrindo(true)}>
          Valores novos a partir de…
        </Botao>
        {desfeito && (
          <Botao variante="escritorio" onClick={() => trocar(desfeito)}>
            Desfazer a última versão
          </Botao>
        )}
      </div>
      {registrosDe(perfil.anteriores)
        .toReversed()
        .map(versao => (
          <p key={versao.ate} className="text-xs text-slate-600 tabular-nums">
            Até {mesBr(versao.ate)}: {resumoDosValores(aplicarCopiaDoPerfil(perfil, versao))}
          </p>
        ))}
      {abrindo && <JanelaDaVersao perfil={perfil} salvo={salvo} trocar={trocar} aoFechar={() => setAbrindo(false)} />}
    </div>
  )
}
