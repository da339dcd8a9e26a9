/*
 * Collects the facts of a disciplinary measure in a window and produces the document from them.
 * The form lives in a single state object, from which the errors and the last day of suspension
 * are worked out again on each render. Generating first demands a form without errors, then looks
 * up the person's situation on the day of the fact, and closes the window only when no problem
 * comes back.
 */
import { useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { FichaAberta } from '../ficha/tipos'
import type { Funcionario } from '../tipos'
import { gerarMedidaDisciplinar } from './papelMedidaDisciplinar'
import { quemEraNoDia } from './quemEraNoDia'
import { TIPOS_DE_MEDIDA, tipoDeMedida } from './tiposDeMedida'

interface MedidaNaJanela {
  tipo: string
  dia: string
  hora: string
  relato: string
  suspensaoDe: string
}

/**
 * Each field yields a message or a falsy value. Dates are compared as text, which works because
 * they are written year first. The start of suspension is checked only for measures that have
 * days, so a date left over from another choice doesn't block a warning.
 */
export const errosDaMedida = ({ tipo, dia, relato, suspensaoDe }: MedidaNaJanela) => ({
  dia: dia ? dia > hoje() && 'O dia do fato ainda não chegou: confira a data.' : 'Informe o dia do fato.',
  relato: !relato.trim() && 'Escreva o relato antes de gerar o documento — é ele que sustenta a medida.',
  suspensaoDe:
    tipoDeMedida(tipo).dias > 0 &&
    (suspensaoDe
      ? suspensaoDe < dia && 'A suspensão não começa antes do fato: confira a data.'
      : 'Informe o primeiro dia da suspensão.'),
})

/** Suspensão se conta em dias corridos, com o primeiro. */
export const ultimoDiaDaSuspensao = ({ tipo, suspensaoDe }: MedidaNaJanela): string => {
  // Three days from 2026-03-10 end on 2026-03-12. Without days or without a start the result is
  // empty, which also hides the hint under the field.
  const { dias } = tipoDeMedida(tipo)
  return dias && suspensaoDe ? somarDias(suspensaoDe, dias - 1) : ''
}

/**
 * Keeps the measures that have a document and renames `rotulo` to the `nome` that the selection
 * shows. The first one is the form's initial choice, so the list can't be empty.
 */
const COM_PAPEL = TIPOS_DE_MEDIDA.filter(({ documento }) => documento).map(({ id, rotulo }) => ({ id, nome: rotulo }))

interface Props {
  ficha: FichaAberta
  guardada: Funcionario
  aoFechar: () => void
}

/** Monta o papel e não guarda nada: a suspensão se lança nas ausências. */
export function JanelaMedidaDisciplinar({ ficha, guardada, aoFechar }: Props) {
  const { ator } = useAuth()
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  const [medida, setMedida] = useState<MedidaNaJanela>({
    tipo: COM_PAPEL[0]!.id,
    dia: hoje(),
    hora: '',
    relato: '',
    suspensaoDe: '',
  })
  // Merges into the latest state, so two changes in the same cycle don't erase each other.
  const mudar = (campos: Partial<MedidaNaJanela>) => setMedida(atual => ({ ...atual, ...campos }))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaMedida(medida))
  const { tipo, dia, hora, relato, suspensaoDe } = medida
  const ultimoDia = ultimoDiaDaSuspensao(medida)

  function gerar() {
    // Nothing is generated while a field has an error.
    if (cobrarErros()) return
    // The person's data are those of the day of the fact, not of today. The hour is optional: with
    // 08:30 the moment becomes '2026-03-10T08:30', without it just the date.
    const problema = gerarMedidaDisciplinar({
      ...quemEraNoDia(ficha, guardada, dia),
      tipo,
      em: hora ? `${dia}T${hora}` : dia,
      relato,
      suspensaoDe,
      suspensaoAte: ultimoDia,
      emitidoPor: ator?.nome,
      layout: identidade,
    })
    // On a problem the window stays open, and the report already typed isn't lost.
    if (problema) notify(problema, 'error')
    else aoFechar()
  }

  return (
    <Janela
      open
      title="Medida disciplinar"
      subtitulo={guardada.nome}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Gerar o documento', aoClicar: gerar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Medida">
          <Selecao opcoes={COM_PAPEL} value={tipo} aoEscolher={novo => mudar({ tipo: novo })} />
        </CampoForm>
        <div className="grid grid-cols-2 gap-4">
          <CampoForm label="Dia do fato" required error={erros.dia}>
            <CampoData value={dia} max={hoje()} aoMudar={novo => mudar({ dia: novo })} />
          </CampoForm>
          <CampoForm label="Hora">
            <CampoHora value={hora} aoMudar={nova => mudar({ hora: nova })} />
          </CampoForm>
        </div>
        <CampoForm label="O que aconteceu" required error={erros.relato}>
          <CaixaDeTexto rows={5} value={relato} aoMudar={novo => mudar({ relato: novo })} />
        </CampoForm>
        {tipoDeMedida(tipo).dias > 0 && (
          <CampoForm
            label="Primeiro dia da suspensão"
            required
            error={erros.suspensaoDe}
            hint={ultimoDia && `Último dia: ${diaBr(ultimoDia)}.`}
          >
            <CampoData value={suspensaoDe} aoMudar={novo => mudar({ suspensaoDe: novo })} />
          </CampoForm>
        )}
        <p className="text-sm text-slate-600">
          O documento não fica guardado no sistema. A suspensão se lança em Ausências: os dias se descontam do salário,
          e a escala deixa de esperar pela pessoa.
        </p>
      </div>
    </Janela>
  )
}
