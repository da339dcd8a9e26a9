/*
 * Draws one operator field with its label, help balloon, control and hint, and sends changes back
 * as a partial with that field's key. The control is chosen from the field's description: a yes/no
 * list, a list of options or free text. The id built from the key ties label, control and hint
 * together, and is also how a link finds the field on the page.
 */
import { CircleQuestionMark, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { ligarCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useCamada } from '@/data/ui/janelas/camadas'
import { ListaFlutuante } from '@/data/ui/janelas/ListaFlutuante'
import { nomeDaOpcao } from '@/data/ui/listas/opcoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { ajudaDoCampo, dicaDoCampo } from '../ajudaDoCampo'
import { type CampoDaOperadora, obrigatorioNo, partesDoRotulo } from '../campos'
import type { CodigoDaOperadora } from '../tipos'
import type { EdicaoDosDados } from './edicao'

/**
 * Built from the key alone, without the operator, so it is unique only while one operator's panel
 * is on the page.
 */
export const idDoCampo = (chave: string): string => `operadora-${chave}`

interface DaAjuda {
  nome: string
  frases: string[]
}

function Balao({ nome, frases, aoFechar }: DaAjuda & { aoFechar: () => void }) {
  const painel = useRef<HTMLDivElement>(null)
  useCamada(painel, aoFechar)
  // Focus moves into the balloon on opening, so keyboard and screen reader users land on the help
  // text. tabIndex -1 is what lets the div receive it.
  useEffect(() => painel.current?.focus({ preventScroll: true }), [])
  return (
    <div
      ref={painel}
      role="dialog"
      aria-label={nome}
      tabIndex={-1}
      className="flex items-start overflow-y-auto p-1 outline-none"
    >
      <div className="flex min-w-0 flex-1 flex-col gap-1.5 p-2 text-slate-700">
        {frases.map(frase => (
          <p key={frase}>{frase}</p>
        ))}
      </div>
      <BotaoIcone title="Fechar a ajuda" onClick={aoFechar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    </div>
  )
}

function Ajuda(ajuda: DaAjuda) {
  const botao = useRef<HTMLButtonElement>(null)
  const [aberta, setAberta] = useState(false)
  // Closing from inside the balloon returns focus to the button, since the focused element is
  // about to vanish. A press outside only closes, leaving focus where the user went.
  function fechar() {
    setAberta(false)
    botao.current?.focus()
  }
  return (
    <>
      <button
        ref={botao}
        type="button"
        aria-label={ajuda.nome}
        aria-haspopup="dialog"
        aria-expanded={aberta}
        onClick={() => setAberta(!aberta)}
        className="relative rounded-full text-slate-500 after:absolute after:-inset-4 hover:text-slate-900 sm:after:-inset-1.5"
      >
        <CircleQuestionMark aria-hidden size={15} />
      </button>
      {aberta && (
        <ListaFlutuante ancora={botao} aoApertarFora={() => setAberta(false)} larguraMinima={320}>
          <Balao {...ajuda} aoFechar={fechar} />
        </ListaFlutuante>
      )}
    </>
  )
}

const SIM_E_NAO = { true: 'Sim', false: 'Não' }

function controleDo({ chave, simNao, opcoes, padrao }: CampoDaOperadora, { proprios, mudar }: EdicaoDosDados) {
  // Booleans become 'true' or 'false', matching the keys of SIM_E_NAO; null and undefined become
  // the empty choice.
  const valor = String(proprios[chave] ?? '')
  // Yes/no fields go back to real booleans: 'false' is stored as false, not as a non-empty string
  // that would read as true. Clearing stores null for them and '' for the rest.
  const aoMudar = ({ target: { value } }: { target: { value: string } }) =>
    mudar({ [chave]: value ? (simNao ? value === 'true' : value) : simNao ? null : '' })
  const lista = simNao ? SIM_E_NAO : opcoes
  if (!lista) return <CampoTexto value={valor} onChange={aoMudar} autoComplete="off" />
  // A stored value that has left the list gets an extra option, otherwise the select could not
  // show what is actually saved.
  return (
    <Selecao value={valor} onChange={aoMudar} vazio={`Padrão${padrao ? ` (${padrao})` : ''}`} opcoes={lista}>
      {valor && nomeDaOpcao(lista, valor) === undefined && <option value={valor}>{valor} (não está na lista)</option>}
    </Selecao>
  )
}

export function EditorDoCampo({
  campo,
  layout,
  ...edicao
}: EdicaoDosDados & { campo: CampoDaOperadora; layout: CodigoDaOperadora }) {
  const id = idDoCampo(campo.chave)
  const dica = dicaDoCampo(campo)
  const { curto } = partesDoRotulo(campo.rotulo)
  // The hint's id is handed to the control only when a hint exists, so it never points to a
  // missing element.
  return (
    <div>
      <div className="mb-1 flex min-h-5 items-center gap-1">
        <label htmlFor={id} className="text-sm leading-5 font-medium text-slate-700">
          {curto}
          {obrigatorioNo(layout, campo) && (
            <span role="img" aria-label="obrigatório" className="ml-0.5 text-red-600">
              *
            </span>
          )}
        </label>
        <Ajuda nome={`Ajuda: ${curto}`} frases={ajudaDoCampo(campo, layout)} />
      </div>
      {ligarCampo(controleDo(campo, edicao), id, undefined, dica ? `${id}-dica` : undefined).controle}
      {dica && (
        <p id={`${id}-dica`} title={dica} className="mt-1 truncate text-xs leading-4 text-slate-600">
          {dica}
        </p>
      )}
    </div>
  )
}
