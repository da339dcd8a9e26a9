/*
 * Shows one area of the form: its heading, its questions and the card where the person marks it as
 * finished. Answers live in the FormularioAberto passed in, and this component keeps only the
 * state of the finishing attempt. Pressing the button calls concluirArea, whose outcome may list
 * missing questions; those ids mark the questions above and become buttons that lead to each one.
 * A checked area is locked and loses the card.
 */
import { useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { perguntaPorId, perguntasDaArea } from '../questionario'
import { areasDaImplantacao } from '../tipos'
import type { OQueSeEscolhe } from './CampoDaImplantacao'
import type { AreaNaPagina } from './contrato'
import type { EstadoDoFormulario, FormularioAberto } from './FormularioAberto'
import { idDaPergunta, PerguntaDoFormulario } from './PerguntaDoFormulario'

interface Props {
  formulario: FormularioAberto
  area: AreaNaPagina
  perguntas: EstadoDoFormulario['perguntas']
  escolhas: OQueSeEscolhe
}

/**
 * Both parts are optional: the empty object means there is nothing to show, and it serves as the
 * starting state and as the reset before each attempt.
 */
interface Desfecho {
  faltam?: readonly string[]
  mensagem?: string
}

/**
 * Scrolling comes first and the focus is told not to scroll, otherwise the browser could move the
 * page again and undo the alignment to the top. An id with no section on the page does nothing.
 */
function irAPergunta(perguntaId: string): void {
  const secao = document.getElementById(idDaPergunta(perguntaId))
  secao?.scrollIntoView({ block: 'start' })
  secao?.focus({ preventScroll: true })
}

export function AreaDoFormulario({ formulario, area, perguntas, escolhas }: Props) {
  const { id, concluidoEm, progresso } = area
  const [concluindo, setConcluindo] = useState(false)
  // The defaults let the rendering use includes and length even when the outcome brings no list.
  const [{ faltam = [], mensagem }, setDesfecho] = useState<Desfecho>({})
  // Blue is the state of an area already checked. It disables the fieldset, and with it the form
  // controls inside, and also hides the finishing card.
  const conferida = progresso.estado === 'azul'
  // The fallback covers the undefined that find may return; an unknown id would show empty texts
  // instead of breaking.
  const { rotulo, dica } = areasDaImplantacao.find(uma => uma.id === id) ?? { rotulo: '', dica: '' }

  async function concluir() {
    setConcluindo(true)
    // Clears the last outcome, so an old list of missing questions does not stay on screen during
    // the new attempt.
    setDesfecho({})
    try {
      // Missing answers come back as a normal result with `faltam`; only a rejected call reaches
      // the catch and becomes a message.
      setDesfecho(await formulario.concluirArea(id))
    } catch (erro) {
      setDesfecho({
        mensagem: mensagemDeErro(erro, 'marcar a área', 'Não foi possível marcar agora. Tente de novo.'),
      })
    } finally {
      // Runs after success and failure alike, otherwise an error would leave the button disabled
      // on "Marcando…".
      setConcluindo(false)
    }
  }

  return (
    <>
      <div>
        <h2 className="text-lg font-semibold">{rotulo}</h2>
        <p className="text-sm text-slate-600">{dica}</p>
      </div>
      {conferida && (
        <Aviso gravidade="certo">
          Esta área já foi conferida. Para mudar uma resposta, fale com quem lhe enviou este link.
        </Aviso>
      )}
      <fieldset disabled={conferida} className="flex min-w-0 flex-col gap-4">
        <legend className="sr-only">Perguntas de {rotulo}</legend>
        {perguntasDaArea(id).map(pergunta => {
          // A question with no editing state in `perguntas` is skipped, because
          // PerguntaDoFormulario needs that state to render.
          const edicao = perguntas[pergunta.id]
          return (
            edicao && (
              <PerguntaDoFormulario
                key={pergunta.id}
                formulario={formulario}
                pergunta={pergunta}
                edicao={edicao}
                escolhas={escolhas}
                falta={faltam.includes(pergunta.id)}
              />
            )
          )
        })}
      </fieldset>
      {!conferida && (
        <div className="cartao flex flex-col items-start gap-3 sm:p-5">
          {concluidoEm ? (
            <Aviso gravidade="certo" papel="status" className="w-full">
              Área terminada em {dataHoraBrAs(concluidoEm)}. Se mudar uma resposta, marque-a de novo.
            </Aviso>
          ) : (
            <>
              <p className="text-sm text-slate-700">Respondeu tudo o que sabia? Marque, e a conferência começa.</p>
              <Botao disabled={concluindo} onClick={() => void concluir()}>
                {concluindo ? 'Marcando…' : 'Terminei esta área'}
              </Botao>
            </>
          )}
          {mensagem && (
            <Aviso gravidade="impede" papel="alert" className="w-full">
              {mensagem}
            </Aviso>
          )}
          {faltam.length > 0 && (
            <div role="alert" className="w-full text-sm text-slate-700">
              <p className="font-medium text-slate-900">Ainda falta:</p>
              <ul>
                {faltam.map(perguntaId => (
                  <li key={perguntaId}>
                    <button
                      type="button"
                      onClick={() => irAPergunta(perguntaId)}
                      className="alvo text-left font-medium text-marca-700 underline-offset-2 hover:underline"
                    >
                      {perguntaPorId(perguntaId)?.titulo}
                    </button>
                  </li>
                ))}
              </ul>
            </div>
          )}
        </div>
      )}
    </>
  )
}
