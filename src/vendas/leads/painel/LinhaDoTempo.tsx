/*
 * Records an activity on a lead and lists the lead's history. RegistrarAtividade gathers type,
 * text, result and moment, builds a changed lead from them and hands it to aoGravar, which does
 * the writing. ListaDaLinhaDoTempo derives its entries from the lead it receives and keeps no
 * copy, so a new activity shows up once the updated lead arrives as a prop.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { type KeyboardEvent, useState } from 'react'
import { registrarAtividade } from '@/cadastro/clientes/lead/registrarAtividade'
import type { Oportunidade, TipoDeAtividade } from '@/cadastro/clientes/lead/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { linhaDoTempoDoLead } from '../atividades'
import { deslocamentoDoAparelho, quandoAconteceu, rotuloDoQuando } from '../quando'
import { EscolhaDoTipo, IconeDaAtividade } from './EscolhaDoTipo'

/**
 * The keys are the values kept in state and the texts are the segment labels. A key added here
 * would take its day from the date field, as "outra" does, unless momento treats it apart.
 */
const QUANDO = { agora: 'Agora', ontem: 'Ontem', outra: 'Outra data' }
type Quando = keyof typeof QUANDO

/**
 * The fields that are cleared together after a successful save. The type stays outside, so several
 * calls can be recorded in a row without choosing it again.
 */
interface Escrito {
  texto: string
  resultado: string
  quando: Quando
  /**
   * Used only with "outra". The value survives a switch to another option and back, as does the
   * hour.
   */
  dia: string
  hora: string
}
const EM_BRANCO: Escrito = { texto: '', resultado: '', quando: 'agora', dia: '', hora: '' }

/**
 * Local time of the device as hours and minutes: from "14:05:09 GMT-0300" the first five
 * characters leave "14:05".
 */
const horaDoAparelho = () => new Date().toTimeString().slice(0, 5)

interface PropsDoRegistro {
  lead: Oportunidade
  /** O nome de quem registra. */
  por: string
  hoje: Dia
  /** Responde se gravou. */
  aoGravar: (lead: Oportunidade, oQueSeFazia: string) => Promise<boolean>
}

export function RegistrarAtividade({ lead, por, hoje, aoGravar }: PropsDoRegistro) {
  const [tipo, setTipo] = useState<TipoDeAtividade>('Ligação')
  const [escrito, setEscrito] = useState(EM_BRANCO)
  const [gravando, setGravando] = useState(false)
  // Merges into the latest state rather than the one of this render, so changes made in quick
  // succession don't undo each other.
  const mudar = (mudanca: Partial<Escrito>) => setEscrito(atual => ({ ...atual, ...mudanca }))
  const { texto, resultado, quando, dia, hora } = escrito

  // Holds either the moment, in em, or the reason it can't be used, in erro. "Agora" leaves em
  // undefined, and the current time goes separately to registrarAtividade. "Ontem" counts back
  // from hoje, so on 1 March it gives the last day of February; the hour may stay blank.
  const momento =
    quando === 'agora'
      ? { em: undefined }
      : quandoAconteceu(
          { dia: quando === 'ontem' ? somarDias(hoje, -1) : dia, hora },
          { hoje, hora: horaDoAparelho(), deslocamento: deslocamentoDoAparelho },
        )
  // One value serves as status text and as the lock on the button. Missing text comes first, so a
  // date error appears only once something has been written. With text and a valid moment it is
  // falsy, and the activity can be recorded.
  const problema = texto.trim() ? 'erro' in momento && momento.erro : 'Escreva o que aconteceu'

  async function registrar() {
    // Enter arrives here without passing through the disabled button, so the same conditions are
    // checked again; gravando keeps a second Enter from recording the activity twice. The test on
    // momento also narrows its type, which lets em be read below.
    if (problema || gravando || 'erro' in momento) return
    setGravando(true)
    const atividade = { tipo, texto, resultado, por, em: momento.em }
    // The time is read at the moment of recording and not at render, since the form may have been
    // open for a while.
    const gravou = await aoGravar(registrarAtividade(lead, atividade, agoraEmISO(), novoId), 'registrar a atividade')
    setGravando(false)
    // If the write failed, the text stays where it was and can be sent again.
    if (gravou) setEscrito(EM_BRANCO)
  }

  function aoTeclar(evento: KeyboardEvent) {
    // Shift+Enter is left alone so that it can break a line in the text box. An Enter that
    // confirms a character still being composed, as in Japanese input, must not send a
    // half-written text.
    if (evento.key !== 'Enter' || evento.shiftKey || evento.nativeEvent.isComposing) return
    // Without this, the Enter that records would also put a line break in the text box.
    evento.preventDefault()
    void registrar()
  }

  return (
    <div className="flex flex-col gap-3">
      <EscolhaDoTipo valor={tipo} aoEscolher={setTipo} rotulo="Tipo da atividade" />
      <CampoForm label="O que aconteceu">
        <CaixaDeTexto
          rows={2}
          maxLength={2000}
          placeholder={tipo === 'Ligação' ? 'Falei com o síndico, pediu proposta para março…' : undefined}
          value={texto}
          aoMudar={novo => mudar({ texto: novo })}
          onKeyDown={aoTeclar}
        />
      </CampoForm>
      <CampoForm label="Resultado (opcional)">
        <CampoTexto
          maxLength={80}
          placeholder="Atendeu, agendou visita, não atendeu…"
          value={resultado}
          aoMudar={novo => mudar({ resultado: novo })}
          onKeyDown={aoTeclar}
        />
      </CampoForm>
      <div className="flex flex-wrap items-end gap-3">
        <div>
          <p aria-hidden className="mb-1 text-sm font-medium text-slate-700">
            Quando
          </p>
          <Segmentos
            rotulo="Quando aconteceu"
            valor={quando}
            opcoes={QUANDO}
            aoMudar={novo => mudar({ quando: novo })}
          />
        </div>
        {quando === 'outra' && (
          <CampoForm label="Dia" className="w-40">
            <CampoData value={dia} max={hoje} aoMudar={novo => mudar({ dia: novo })} />
          </CampoForm>
        )}
        {quando !== 'agora' && (
          <CampoForm label="Hora (opcional)" className="w-32">
            <CampoHora value={hora} aoMudar={nova => mudar({ hora: nova })} />
          </CampoForm>
        )}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p role="status" className="text-sm text-slate-600">
          {problema}
        </p>
        <Botao disabled={gravando || !!problema} onClick={() => void registrar()}>
          {gravando ? 'Registrando…' : 'Registrar'}
        </Botao>
      </div>
    </div>
  )
}

/**
 * With eight entries or fewer the list is whole and the button to expand it doesn't appear; with
 * nine, one stays hidden until asked for.
 */
const RECENTES = 8

export function ListaDaLinhaDoTempo({ lead, hoje }: { lead: Oportunidade; hoje: Dia }) {
  // When true, the cut below gets an undefined end, which makes slice return the list to its last
  // entry.
  const [todas, setTodas] = useState(false)
  // The folded list keeps the first entries, so linhaDoTempoDoLead has to deliver the most recent
  // ones first for the button's wording to hold.
  const entradas = linhaDoTempoDoLead(lead)
  if (!entradas.length)
    return (
      <p className="text-sm text-slate-600">Nada registrado ainda. A primeira ligação ou visita começa o histórico.</p>
    )
  return (
    <div className="flex flex-col gap-2">
      <ol aria-label="Histórico" className="flex flex-col">
        {entradas.slice(0, todas ? undefined : RECENTES).map(({ id, tipo, titulo, em, texto, por, resultado }) => (
          <li
            key={id}
            className="relative flex gap-3 pb-4 before:absolute before:top-7 before:bottom-0 before:left-3.5 before:w-px before:bg-slate-200 last:pb-0 last:before:hidden"
          >
            <span className="flex size-7 shrink-0 items-center justify-center rounded-full bg-slate-100 text-slate-600">
              <IconeDaAtividade tipo={tipo} />
            </span>
            <div className="min-w-0 flex-1 text-sm">
              <p className={tipo === 'Etapa' ? 'text-slate-600' : 'font-medium text-slate-900'}>
                {titulo}
                {resultado && <span className="font-normal text-slate-700"> · {resultado}</span>}
              </p>
              {texto && <p className="break-words whitespace-pre-line text-slate-800">{texto}</p>}
              <p className={juntarClasses('text-xs text-slate-600 tabular-nums', !texto && 'mt-0.5')}>
                {[rotuloDoQuando(em, hoje), por].filter(Boolean).join(' · ')}
              </p>
            </div>
          </li>
        ))}
      </ol>
      {entradas.length > RECENTES && (
        <Botao variante="fantasma" className="self-start" aria-expanded={todas} onClick={() => setTodas(!todas)}>
          {todas ? 'Mostrar só as recentes' : `Mostrar todas (${entradas.length})`}
        </Botao>
      )}
    </div>
  )
}
