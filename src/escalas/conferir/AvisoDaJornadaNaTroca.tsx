/*
 * Asks whether the contract's jornada should follow when a person's escala changes, and records it
 * only on confirmation. AvisoDaJornadaNaTroca listens for the window event of saved lotações, has
 * the fichas checked and keeps the people who need an update in a queue. Two or more people whose
 * hours are already known share one question; otherwise the first in the queue is asked alone.
 * Both questions write through the same error hook and then report who is settled, which takes
 * those people out of the queue.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { rotuloDoValorDoContrato } from '@/cadastro/contrato/termos'
import { erroDasHorasPorSemana, lerNumero } from '@/cadastro/ficha/blocoEsocial'
import { emLista, pluralizar, primeiroNome } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { EVENTO_LOTACOES_GRAVADAS, type LotacaoGravada } from '../lotar/gravarLotacao'
import {
  atualizarJornada,
  atualizarJornadas,
  conferirJornadas,
  faltamAsHoras,
  type JornadaAAtualizar,
} from './jornadaDoContrato'

/**
 * Limits how many failure messages go into a single toast.
 */
const FALHAS_A_VISTA = 3
const COM_O_ESOCIAL = 'Com o eSocial ligado, nasce o rascunho do S-2206.'

interface PropsDaMoldura {
  titulo: string
  texto: ReactNode
  erro: string
  atualizar: string
  gravando: boolean
  aoAtualizar: () => void
  aoFechar: () => void
  children?: ReactNode
}

/**
 * Layout shared by both questions. Only the update button is disabled during a write; the dismiss
 * button stays available.
 */
const Moldura = ({ titulo, texto, erro, atualizar, gravando, aoAtualizar, aoFechar, children }: PropsDaMoldura) => (
  <section
    role="status"
    data-sem-aviso
    className="camada-menu fixed right-4 bottom-20 flex w-[26rem] max-w-[calc(100vw-2rem)] animate-surgir flex-col gap-2 rounded-lg border border-slate-200 bg-white p-4 text-sm shadow-lg print:hidden"
  >
    <div ref={ditoAoAparecer} className="flex flex-col gap-2">
      <h2 className="font-semibold text-slate-900">{titulo}</h2>
      {texto}
    </div>
    {children}
    <p className="text-xs leading-4 text-slate-600">
      Atualizar registra a mudança de contrato a partir de hoje (motivo: mudança de jornada). Nada muda se você não
      confirmar.
    </p>
    {erro && <Aviso gravidade="impede">{erro}</Aviso>}
    <div className="flex flex-wrap justify-end gap-2">
      <Botao variante="secundario" onClick={aoFechar}>
        Agora não
      </Botao>
      <Botao disabled={gravando} onClick={aoAtualizar}>
        {atualizar}
      </Botao>
    </div>
  </section>
)

/**
 * A failure thrown during the write reaches the same erro through mostrarErro that a caller can
 * also fill through setErro, so one place in the frame shows both.
 */
function useErroDaJornada() {
  const [erro, setErro] = useState('')
  const gravacao = useGravacao({
    frase: falha => `Não gravei a jornada: ${motivoDoErro(falha)}.`,
    mostrarErro: setErro,
  })
  return { erro, setErro, ...gravacao }
}

function Pergunta({ jornada, aoFechar }: { jornada: JornadaAAtualizar; aoFechar: () => void }) {
  const { erro, setErro, gravar, gravando } = useErroDaJornada()
  const { nome, texto, horasDaEscala } = jornada
  const pedeHoras = faltamAsHoras(jornada)
  // The initial value is read only on mount, so the next person needs a new instance, which the
  // key in AvisoDaJornadaNaTroca provides.
  const [horas, setHoras] = useState(() => comVirgula(horasDaEscala))

  async function atualizar() {
    // The hours are checked before anything is written, and only when this question shows the
    // field.
    const erroDasHoras = pedeHoras && erroDasHorasPorSemana(horas)
    if (erroDasHoras) return setErro(erroDasHoras)
    // When hours are not asked for, spreading false adds nothing and the proposal keeps its own
    // qtdHrsSem.
    const proposta = { ...jornada.proposta, ...(pedeHoras && { qtdHrsSem: lerNumero(horas) }) }
    const atualizou = await gravar(async () => {
      // atualizarJornada answers with a reason when it refuses. That reason goes to the frame, and
      // the null result keeps the question open.
      const recusa = await atualizarJornada({ ...jornada, proposta })
      if (!recusa)
        return `Jornada do contrato de ${primeiroNome(nome)} atualizada a partir de hoje: ${rotuloDoValorDoContrato('jornada', proposta)}. ${COM_O_ESOCIAL}`
      setErro(recusa)
      return null
    })
    if (atualizou) aoFechar()
  }

  return (
    <Moldura
      titulo={`A escala de ${nome || 'a pessoa'} mudou`}
      texto={<p className="text-slate-800">{texto}</p>}
      erro={erro}
      atualizar="Atualizar a jornada"
      gravando={gravando}
      aoAtualizar={atualizar}
      aoFechar={aoFechar}
    >
      {pedeHoras && (
        <CampoForm label="Horas por semana">
          <CampoTexto
            value={horas}
            inputMode="decimal"
            autoComplete="off"
            aoMudar={digitado => setHoras(digitado.replace(/[^\d,.]/g, '').slice(0, 5))}
          />
        </CampoForm>
      )}
    </Moldura>
  )
}

interface PropsDeMuitas {
  jornadas: readonly JornadaAAtualizar[]
  /**
   * Receives objects from jornadas itself, not copies, because the queue removes entries by
   * identity.
   */
  aoResolver: (jornadas: readonly JornadaAAtualizar[]) => void
}

/**
 * Confirms for everyone at once, yet settles only those that succeeded. Dismissing passes the
 * whole list, so all of them leave the queue without a write.
 */
function PerguntaDeMuitas({ jornadas, aoResolver }: PropsDeMuitas) {
  const { erro, gravar, gravando } = useErroDaJornada()
  const notificar = useToast()

  const atualizar = () =>
    gravar(async () => {
      const { feitas, falhas } = await atualizarJornadas(jornadas)
      // Quem falhou continua na pergunta, que muda quando sobra uma pessoa só: o motivo não pode ficar nela.
      if (falhas.length) notificar(`Não gravei a jornada de ${falhas.slice(0, FALHAS_A_VISTA).join(' ')}`, 'error')
      // Only the updated people leave the queue. If three were asked and two succeed, the
      // remaining one is shown by Pergunta, and this component unmounts.
      aoResolver(feitas)
      const deQuantas = pluralizar(feitas.length, 'pessoa', 'pessoas')
      // With no success there is no confirmation text; the toast above has already told the
      // reasons.
      return feitas.length ? `Jornada do contrato de ${deQuantas} atualizada a partir de hoje. ${COM_O_ESOCIAL}` : null
    })

  return (
    <Moldura
      titulo="A escala da equipe mudou"
      texto={
        <>
          <p className="text-slate-800">
            A escala de {jornadas.length} pessoas mudou, e a jornada do eSocial na ficha delas não é a da escala.
          </p>
          <p className="max-h-24 overflow-y-auto text-slate-600">{emLista(jornadas.map(({ nome }) => nome))}</p>
        </>
      }
      erro={erro}
      atualizar={`Atualizar as ${jornadas.length}`}
      gravando={gravando}
      aoAtualizar={atualizar}
      aoFechar={() => aoResolver(jornadas)}
    />
  )
}

export function AvisoDaJornadaNaTroca() {
  const { ator } = useAuth()
  // The check reads fichas, so someone without access to the whole funcionarios collection gets no
  // listener and no question.
  const leAsFichas = !!ator && leColecaoInteira('funcionarios', ator)
  const [fila, setFila] = useState<readonly JornadaAAtualizar[]>([])

  useEffect(() => {
    if (!leAsFichas) return
    async function conferir(evento: Event) {
      try {
        const gravadas = (evento as CustomEvent<readonly LotacaoGravada[]>).detail
        const { deQuem, aAtualizar } = await conferirJornadas(gravadas)
        // Each person just checked first loses any older entry, and returns only if an update is
        // still needed. That prevents duplicates and lets an undone change withdraw its own
        // question.
        setFila(atual => [...atual.filter(({ funcionarioId }) => !deQuem.has(funcionarioId)), ...aAtualizar])
      } catch (erro) {
        // A denied read is passed over in silence and other failures go to the console; in both
        // cases the queue stays as it was.
        if (classeDoErro(erro) !== 'permission-denied')
          console.warn('Aviso da jornada na troca de escala: não consegui conferir a ficha —', (erro as Error).message)
      }
    }
    window.addEventListener(EVENTO_LOTACOES_GRAVADAS, conferir)
    return () => window.removeEventListener(EVENTO_LOTACOES_GRAVADAS, conferir)
  }, [leAsFichas])

  // Uma equipe inteira muda de uma vez, e pergunta-se uma vez só; a quem faltam as horas, de uma pessoa de cada vez.
  const juntas = fila.filter(jornada => !faltamAsHoras(jornada))
  // Filters the current state rather than the list seen at render, so people queued during a write
  // are not lost.
  const resolver = (feitas: readonly JornadaAAtualizar[]) =>
    setFila(atual => atual.filter(jornada => !feitas.includes(jornada)))
  // With two complete entries and one lacking hours, the two are asked together first and the
  // third afterwards. With one complete and two lacking hours, they are asked singly in queue
  // order.
  if (juntas.length > 1) return <PerguntaDeMuitas jornadas={juntas} aoResolver={resolver} />
  const [primeira] = fila
  // An empty queue leaves primeira undefined, and nothing is rendered.
  return primeira && <Pergunta key={primeira.funcionarioId} jornada={primeira} aoFechar={() => resolver([primeira])} />
}
