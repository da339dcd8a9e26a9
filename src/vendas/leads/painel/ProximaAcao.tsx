/*
 * Shows the next action marked on an open lead and lets the user record it as done or mark
 * another. `ProximaAcaoDoLead` swaps between a summary and `EditorDeProximaAcao`, which holds no
 * state and hands each change back as a whole new draft. Saving checks the draft with
 * `errosDaAcao`, builds a changed copy of the lead and passes it to `aoGravar`; the editor closes
 * only when that answers true.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import type { Oportunidade, ProximaAcao } from '@/cadastro/clientes/lead/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Botao } from '@/data/ui/pagina/Botao'
import { acaoParaGuardar, registrarContato } from '../atividades'
import { acaoSugeridaDaEtapa, etapaAberta } from '../etapas'
import { EscolhaDoTipo, IconeDaAtividade } from './EscolhaDoTipo'
import { type AcaoEmEdicao, errosDaAcao } from './formularioDoLead'

interface PropsDoEditor {
  valor: AcaoEmEdicao
  /**
   * Receives the full draft with one field replaced, so the parent can store it as it comes.
   */
  aoMudar: (acao: AcaoEmEdicao) => void
  hoje: Dia
  rotuloDoTexto?: string
}

/**
 * Turns 'escolha o dia' into 'Escolha o dia.' and lets false through. The `!` holds because an
 * empty string never gets past the `&&`.
 */
const comPonto = (problema: string | false) => problema && `${problema[0]!.toUpperCase()}${problema.slice(1)}.`

export function EditorDeProximaAcao({ valor, aoMudar, hoje, rotuloDoTexto = 'O que fazer' }: PropsDoEditor) {
  // Worked out again on each render, so messages follow the typing. A draft with neither text nor
  // date gives none, and an untouched form starts without complaints.
  const erros = errosDaAcao(valor, hoje)
  return (
    <div className="flex flex-col gap-3">
      <EscolhaDoTipo
        rotulo="Tipo da próxima ação"
        valor={valor.tipo}
        aoEscolher={tipo => aoMudar({ ...valor, tipo })}
      />
      <CampoForm label={rotuloDoTexto} error={comPonto(erros.texto)}>
        <CampoTexto maxLength={160} value={valor.texto ?? ''} aoMudar={texto => aoMudar({ ...valor, texto })} />
      </CampoForm>
      <GradeDoFormulario minimo="9rem">
        <CampoForm label="Data" error={comPonto(erros.data)}>
          <CampoData value={valor.data ?? ''} min={hoje} aoMudar={data => aoMudar({ ...valor, data })} />
        </CampoForm>
        <CampoForm label="Hora (opcional)">
          <CampoHora value={valor.hora ?? ''} aoMudar={hora => aoMudar({ ...valor, hora })} />
        </CampoForm>
      </GradeDoFormulario>
    </div>
  )
}

/**
 * With today at 2027-03-10, 2027-03-11 reads 'amanhã'. Other days less than 180 away, past or
 * future, use `diaEMes`, and from 180 on `diaBr`. A null distance counts as 0 and takes the first
 * form.
 */
export function rotuloDoDia(dia: Dia, hoje: Dia): string {
  if (dia === hoje) return 'hoje'
  if (dia === somarDias(hoje, 1)) return 'amanhã'
  return Math.abs(diasEntre(hoje, dia) ?? 0) < 180 ? diaEMes(dia) : diaBr(dia)
}

function QuandoDaAcao({ acao, hoje }: { acao: ProximaAcao; hoje: Dia }) {
  // Counts whole days from the action to today: one marked for 2027-03-08 and seen on 2027-03-10
  // gives 2 and the late badge. The hour plays no part, so an action for earlier today isn't late.
  const atraso = diasEntre(acao.data, hoje) ?? 0
  return (
    <span className="inline-flex flex-wrap items-center gap-x-2 tabular-nums">
      {[rotuloDoDia(acao.data, hoje), acao.hora].filter(Boolean).join(' às ')}
      {atraso > 0 && <Selo tom="grave">{pluralizar(atraso, 'dia de atraso', 'dias de atraso')}</Selo>}
    </span>
  )
}

interface Props {
  lead: Oportunidade
  por: string
  hoje: Dia
  /**
   * Hides the two buttons, and they are the only way into the editor.
   */
  edita: boolean
  /** Responde se gravou. */
  aoGravar: (lead: Oportunidade, oQueSeFazia: string) => Promise<boolean>
}

/** O que está marcado, e os dois gestos de quem o vê: já foi feito, ou fica para outro dia. */
export function ProximaAcaoDoLead({ lead, por, hoje, edita, aoGravar }: Props) {
  const { proximaAcao, etapa } = lead
  // Null shows the summary; the other two values open the same editor with different labels and a
  // different way of saving.
  const [gesto, setGesto] = useState<'feito' | 'marcar' | null>(null)
  const [feito, setFeito] = useState('')
  // Kept apart from the lead, so 'Voltar' drops the draft and leaves the marked action as it was.
  const [acao, setAcao] = useState<AcaoEmEdicao>({})
  const [gravando, setGravando] = useState(false)
  // Gives `cobrarErros` the same two messages that the editor shows beside its fields; a truthy
  // answer from it stops the save.
  const { cobrarErros } = useErrosDoFormulario(() => {
    const { texto, data } = errosDaAcao(acao, hoje)
    return { texto: comPonto(texto), data: comPonto(data) }
  })
  // Must stay below the hooks: the stage can change while the component is mounted, and their
  // number can't vary between renders.
  if (!etapaAberta(etapa)) return null

  const abrir = (novo: 'feito' | 'marcar') => {
    setGesto(novo)
    setFeito('')
    // Changing an action starts from that action, and 'Já fiz' starts blank, because what follows
    // is a new one. With nothing marked, the stage's suggestion fills the draft; only 'marcar'
    // gets there, as 'Já fiz' needs an action.
    setAcao(novo === 'marcar' && proximaAcao ? proximaAcao : proximaAcao ? {} : acaoSugeridaDaEtapa(etapa, hoje))
  }

  async function gravar() {
    // An entirely empty draft has no errors and goes through, so a contact can be recorded without
    // saying what comes next.
    if (cobrarErros()) return
    setGravando(true)
    // 'feito' hands over the old action's type, what was typed and the draft of the next action;
    // 'marcar' replaces just `proximaAcao` and keeps the other fields of the lead.
    const mudado =
      gesto === 'feito'
        ? registrarContato(lead, { tipo: proximaAcao?.tipo, texto: feito, por }, acao, agoraEmISO(), novoId)
        : { ...lead, proximaAcao: acaoParaGuardar(acao) }
    // On false the editor stays open with everything typed, ready for another try.
    if (await aoGravar(mudado, gesto === 'feito' ? 'registrar a atividade' : 'marcar a próxima ação')) setGesto(null)
    setGravando(false)
  }

  if (gesto)
    return (
      <div className="flex flex-col gap-3">
        {gesto === 'feito' && (
          <CampoForm label="O que aconteceu (opcional)" hint={`Em branco, fica “${proximaAcao?.texto}”.`}>
            <CampoTexto value={feito} maxLength={2000} aoMudar={setFeito} />
          </CampoForm>
        )}
        <EditorDeProximaAcao
          valor={acao}
          aoMudar={setAcao}
          hoje={hoje}
          rotuloDoTexto={gesto === 'feito' ? 'E depois?' : undefined}
        />
        <div className="flex flex-wrap justify-end gap-2">
          <BotaoCancelar variante="fantasma" disabled={gravando} onClick={() => setGesto(null)}>
            Voltar
          </BotaoCancelar>
          <Botao disabled={gravando} onClick={() => void gravar()}>
            {gravando ? 'Gravando…' : gesto === 'feito' ? 'Registrar como feito' : 'Marcar'}
          </Botao>
        </div>
      </div>
    )
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 text-sm">
      {proximaAcao ? (
        <div className="flex min-w-0 flex-1 basis-56 items-start gap-2">
          <span className="mt-0.5 text-slate-500">
            <IconeDaAtividade tipo={proximaAcao.tipo ?? 'Anotação'} />
          </span>
          <div className="min-w-0">
            <p className="font-medium break-words text-slate-900">{proximaAcao.texto}</p>
            <QuandoDaAcao acao={proximaAcao} hoje={hoje} />
          </div>
        </div>
      ) : (
        <p className="text-slate-600">Nada marcado: este lead pode ser esquecido.</p>
      )}
      {edita && (
        <div className="flex gap-2">
          {proximaAcao && (
            <Botao variante="secundario" onClick={() => abrir('feito')}>
              Já fiz
            </Botao>
          )}
          <Botao variante={proximaAcao ? 'fantasma' : 'secundario'} onClick={() => abrir('marcar')}>
            {proximaAcao ? 'Mudar' : 'Marcar a próxima ação'}
          </Botao>
        </div>
      )}
    </div>
  )
}
