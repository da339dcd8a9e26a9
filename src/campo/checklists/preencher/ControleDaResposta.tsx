/*
 * Draws the control that answers one checklist item, chosen by the item's kind: nothing for a
 * photo, a text box for text, and buttons for the rest, with a number field beside them when
 * needed. escolhasDo turns the item and its current answer into a list of choices, each carrying
 * the change it makes when pressed. Answers live in two fields, marca for a verdict and valor for
 * a value, and the choices keep the two from contradicting each other. The answer itself belongs
 * to the caller, and mudar sends just the fields that change.
 */
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { type ItemDoChecklist, numeroDoCampo, type RespostaDoItem } from '../checklistMotor'

interface Props {
  item: ItemDoChecklist
  resposta: RespostaDoItem
  mudar: (mudanca: Partial<RespostaDoItem>) => void
}

interface Escolha {
  rotulo: string
  marcada: boolean
  /** Nulo: nem bom nem ruim. */
  boa: boolean | null
  /**
   * The change sent by pressing the choice. A key set to undefined is there on purpose, to clear
   * that field.
   */
  responder: Partial<RespostaDoItem>
}

/**
 * An unpressed choice looks neutral, so the colour does not hint at which answer is the good one
 * before the person decides.
 */
const cor = ({ marcada, boa }: Escolha): string => {
  if (!marcada) return 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50'
  if (boa === null) return 'border-slate-600 bg-slate-600 text-white'
  return boa ? 'border-emerald-700 bg-emerald-700 text-white' : 'border-red-700 bg-red-700 text-white'
}

function escolhasDo(item: ItemDoChecklist, { marca, valor }: RespostaDoItem): Escolha[] {
  // While "Não se aplica" is on, the old valor is kept but its button is not shown as pressed.
  // With valor 'sim', pressing "Não se aplica" releases "Sim"; pressing it again clears marca and
  // "Sim" returns.
  const naoSeAplica = marca === 'na'
  const comValor = (rotulo: string, este: string, boa: boolean): Escolha => ({
    rotulo,
    boa,
    marcada: !naoSeAplica && valor === este,
    responder: { valor: este, marca: undefined },
  })
  // Leaves valor alone, which is what lets "Não se aplica" be undone without losing the earlier
  // answer.
  const comMarca = (rotulo: string, esta: 'conforme' | 'nao-conforme' | 'na', boa: boolean | null): Escolha => ({
    rotulo,
    boa,
    marcada: marca === esta,
    responder: { marca: esta },
  })
  const na = item.permiteNA ? [comMarca('Não se aplica', 'na', null)] : []
  if (item.tipo === 'conforme')
    return [comMarca('Em ordem', 'conforme', true), comMarca('Com problema', 'nao-conforme', false), ...na]
  // Which of the two is good depends on the item: with respostaBoa 'nao', "Não" turns green and
  // "Sim" turns red.
  if (item.tipo === 'simnao')
    return [
      comValor('Sim', 'sim', item.respostaBoa === 'sim'),
      comValor('Não', 'nao', item.respostaBoa === 'nao'),
      ...na,
    ]
  // Number items also end up here, which is how they get their "Não se aplica" button beside the
  // field.
  return [...item.opcoes.map(({ texto, boa }) => comValor(texto, texto, boa)), ...na]
}

/** Tirar o "Não se aplica" devolve a resposta que havia, e que um campo ainda mostra. */
const desmarcar = ({ responder }: Escolha): Partial<RespostaDoItem> =>
  responder.marca === 'na' ? { marca: undefined } : { marca: undefined, valor: undefined }

function CampoDeNumero({ item, resposta, mudar }: Props) {
  // The typed text is kept apart from the number and read from the answer once, on mounting.
  // Rebuilding it from the number at each keystroke would rewrite a half-typed value such as "14,"
  // under the person's fingers.
  const [texto, setTexto] = useState(() => comVirgula(resposta.valor))
  return (
    <span className="flex items-center gap-2">
      <CampoTexto
        inputMode="decimal"
        aria-label={`Valor de ${item.nome}`}
        className="max-w-40 min-h-12 tabular-nums"
        value={texto}
        aoMudar={novo => {
          setTexto(novo)
          // Text that is not a number clears the stored value while staying visible in the field.
          // Typing also lifts "Não se aplica".
          mudar({ valor: numeroDoCampo(novo) ?? undefined, marca: undefined })
        }}
      />
      {item.unidade && <span className="text-sm text-slate-600">{item.unidade}</span>}
    </span>
  )
}

/** O que se aperta ou escreve para responder a um item, conforme a espécie dele. */
export function ControleDaResposta(props: Props) {
  const { item, resposta, mudar } = props
  // The photo is the answer, and it is taken with the item's camera button.
  if (item.tipo === 'foto') return null
  if (item.tipo === 'texto')
    return (
      <CaixaDeTexto
        rows={2}
        maxLength={500}
        aria-label={`Resposta de ${item.nome}`}
        value={String(resposta.valor ?? '')}
        aoMudar={valor => mudar({ valor })}
      />
    )
  return (
    <div className="flex flex-wrap gap-2">
      {item.tipo === 'numero' && <CampoDeNumero {...props} />}
      {escolhasDo(item, resposta).map(escolha => (
        <button
          key={escolha.rotulo}
          type="button"
          aria-pressed={escolha.marcada}
          onClick={() => mudar(escolha.marcada ? desmarcar(escolha) : escolha.responder)}
          className={juntarClasses(
            'min-h-12 flex-1 basis-24 rounded-md border px-3 py-1.5 text-sm font-medium transition-colors',
            cor(escolha),
          )}
        >
          {escolha.rotulo}
        </button>
      ))}
    </div>
  )
}
