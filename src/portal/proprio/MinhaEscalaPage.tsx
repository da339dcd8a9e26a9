/*
 * Shows an employee's schedule month by month, with a list of published shifts that still await an
 * answer. The two parts read different ranges: the calendar follows the month picked, while the
 * list runs from today to the last coming shift whatever month is open. A shift reaches the list
 * after being compared with the clock, the person's punches and the schedule in force. Each listed
 * shift writes its own answer, which may wait on the device when there is no signal.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { diasDoMes, diasEntre, type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { agoraEmISO, agoraEmMs, instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { ANTES_DA_ENTRADA_MS, type BatidaDaPessoa, entradaDoTurno } from '@/escalas/agenda/entradaDoTurno'
import { fimDoTurno, inicioDoTurno, turnoPublicado } from '@/escalas/agenda/turno'
import type { Turno } from '@/escalas/tipos'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import { useDiasDaEscala } from '@/escalas/valendo/useDiasDaEscala'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CalendarioDaEscala, DiaEscolhido } from '../escala/CalendarioDaEscala'
import { diaPorExtenso } from '../moldura/datasEmPalavras'
import { MudarDeMes } from '../ponto/MudarDeMes'
import { PORQUE_NAO_HA_ESCALA, porQueNaoHaFicha } from './semFicha'

/**
 * Sets how far back the picker goes. The far end is two nested `proximaCompetencia` calls in
 * `Escala`, so from 2025-03 it reaches 2025-05 whatever this number is.
 */
const MESES_EM_VOLTA = 2

/** Recusar depois um turno que se trabalhou tiraria a diária dele. */
const acabou = (turno: Turno, agoraMs: number): boolean => fimDoTurno(turno) <= agoraMs

/** Quem já bateu a entrada não tem mais o que responder. */
function entrou(turno: Turno, batidas: readonly BatidaDaPessoa[]): boolean {
  // A shift with no start time cannot be matched to a punch, so it counts as not entered and can
  // still be answered until it ends.
  const inicio = inicioDoTurno(turno)
  return inicio !== null && entradaDoTurno(inicio, batidas) !== null
}

/** Publicado antes das férias, ou de se saber que o posto fecha, o turno já não espera ninguém. O recusado ainda se desfaz. */
const seEspera = ({ data, postoId, estado }: Turno, dias: readonly DiaDaEscala[]): boolean =>
  estado === 'recusado' ||
  dias
    .flatMap(dia => [dia, ...(dia.outros ?? [])])
    .some(dia => dia.dia === data && dia.tipo === 'trabalha' && dia.postoId === postoId)

/** Os turnos publicados que ainda vêm; o que a central já respondeu pela pessoa, só ela desfaz. */
export const turnosParaResponder = (
  turnos: readonly Turno[],
  agoraMs: number,
  batidas: readonly BatidaDaPessoa[],
  dias: readonly DiaDaEscala[],
): Turno[] =>
  turnos
    .filter(
      turno =>
        turnoPublicado(turno) &&
        !turno.respondidoPelaCentral &&
        !acabou(turno, agoraMs) &&
        !entrou(turno, batidas) &&
        seEspera(turno, dias),
    )
    .sort((a, b) => (a.data < b.data ? -1 : 1))

/**
 * An answer can be changed while the shift stays in the list: before any answer both buttons show,
 * and afterwards the one for the opposite answer remains.
 */
function TurnoParaResponder({ turno, posto }: { turno: Turno; posto: string }) {
  const { gravar, gravando } = useGravacao()
  const { id, data, horario, estado } = turno
  const hoje = useHoje()
  const responder = (novo: 'confirmado' | 'recusado') =>
    gravar(async () => {
      // Refusing asks for confirmation first, and backing out returns before anything is written.
      // Confirming presence goes straight to the write.
      if (
        novo === 'recusado' &&
        !(await pedirConfirmacao({
          titulo: 'Avisar que você não vem?',
          tom: 'atencao',
          mensagem: `A operação vê na hora que falta alguém em ${posto} e procura outra pessoa.`,
          confirmar: 'Não vou poder ir',
          cancelar: 'Voltar',
        }))
      )
        return null
      // The write is started here without waiting for it; `gravarDaRua` takes the pending promise
      // along with a label naming the shift's date.
      const resposta = updateItem('turnos', id, { estado: novo, respondidoEm: agoraEmISO() })
      // A falsy result is the case without signal. It must return here, because the sentences
      // below say the answer has arrived, which the operation cannot know yet.
      if (!(await gravarDaRua(resposta, `Resposta ao turno de ${diaBr(data)}`)))
        return 'Sem sinal: a sua resposta está neste aparelho e segue sozinha. A operação ainda não a viu.'
      return novo === 'confirmado' ? 'Presença confirmada.' : 'Avisamos a operação de que você não vem.'
    }, 'responder ao turno')
  // A `horario` of `08:00–17:00` reads `08:00 às 17:00`, followed by the post. Without a
  // `horario`, `filter(Boolean)` leaves the post alone, with no stray separator.
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className="min-w-0 flex-1 basis-56">
        <p className="font-medium text-slate-900">{comInicialMaiuscula(diaPorExtenso(data, hoje))}</p>
        <p className="text-sm text-slate-600">{[horario?.replace('–', ' às '), posto].filter(Boolean).join(' · ')}</p>
      </div>
      {estado === 'confirmado' && <Selo tom="ok">Você confirmou</Selo>}
      {estado === 'recusado' && <Selo tom="atencao">Você avisou que não vem</Selo>}
      <span className="flex flex-wrap gap-2">
        {estado !== 'recusado' && (
          <Botao variante="secundario" disabled={gravando} onClick={() => void responder('recusado')}>
            Não vou poder ir
          </Botao>
        )}
        {estado !== 'confirmado' && (
          <Botao disabled={gravando} onClick={() => void responder('confirmado')}>
            Confirmar presença
          </Botao>
        )}
      </span>
    </li>
  )
}

function Escala({ funcionarioId }: { funcionarioId: string }) {
  const hoje = useHoje()
  const atual = hoje.slice(0, 7)
  const [mes, setMes] = useState(atual)
  const [escolhido, setEscolhido] = useState(hoje)
  // The range starts on the first of the month and is as long as the month: for 2025-02 that is 28
  // days from 2025-02-01. The remaining fields stay grouped in `doMes` so that its `erro` can be
  // told apart from the other reads.
  const { dias, postos, semFicha, ...doMes } = useDiasDaEscala(funcionarioId, `${mes}-01`, diasDoMes(mes).length)
  // The selected day moves with the month, since a day outside the loaded range would match
  // nothing and leave the details empty. Going to 2025-04 selects 2025-04-01; coming back to the
  // current month selects today.
  const mudar = (novo: Mes) => {
    setMes(novo)
    setEscolhido(novo === atual ? hoje : `${novo}-01`)
  }
  // Os que vêm, seja qual for o mês aberto: no último dia de um, o de amanhã já é do outro.
  const queVem = useCollection('turnos', onde('funcionarioId', '==', funcionarioId), onde('data', '>=', hoje))
  // Punches are read from a little before today begins. Someone due in the first minutes of today
  // may have punched in yesterday, and without that punch the shift would still ask for an answer.
  const desdeAVespera = paraISO(instanteDoDia(hoje, 0) - ANTES_DA_ENTRADA_MS)
  const batidas = useCollection('pontos', onde('funcionarioId', '==', funcionarioId), onde('data', '>=', desdeAVespera))
  // Including today keeps the list from being empty, so `at(-1)` has a value even when no shift is
  // coming. Dates in year-month-day form sort correctly as text.
  const ultimo = [hoje, ...queVem.data.map(({ data }) => data)].sort().at(-1)
  // The extra 1 counts both ends: from the 10th to the 14th is 4 days apart, hence 5 days to read.
  // With no coming shift the range is today alone.
  const { dias: queVirao } = useDiasDaEscala(funcionarioId, hoje, diasEntre(hoje, ultimo)! + 1)
  // Nothing is offered until the punches and the schedule days have arrived. Filtering against a
  // list still loading could offer a shift the person has already started. A shift that ends
  // exactly now counts as over.
  const paraResponder =
    batidas.carregando || !queVirao ? [] : turnosParaResponder(queVem.data, agoraEmMs(), batidas.data, queVirao)
  const erro = doMes.erro ?? queVem.erro
  const nomeDoPosto = (postoId: string) => postos.find(({ id }) => id === postoId)?.nome ?? 'seu posto'
  // Stays undefined while the days load or when none matches, and the status region is then empty.
  const dia = dias?.find(um => um.dia === escolhido)
  if (semFicha) return <Vazio {...PORQUE_NAO_HA_ESCALA[semFicha]} />
  // The list of shifts is drawn apart from the calendar, so a month made up of days off shows the
  // empty notice and can still have shifts to answer above it.
  return (
    <>
      <MudarDeMes
        mes={mes}
        mudar={mudar}
        de={mesAnterior(atual, MESES_EM_VOLTA)}
        ate={proximaCompetencia(proximaCompetencia(atual))}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a sua escala')} />
      ) : !dias ? (
        <Esqueleto linhas={5} altura="h-12" />
      ) : (
        <>
          {paraResponder.length > 0 && (
            <Cartao>
              <CartaoTitulo>Turnos para você responder</CartaoTitulo>
              <ul className="divide-y divide-slate-200">
                {paraResponder.map(turno => (
                  <TurnoParaResponder key={turno.id} turno={turno} posto={nomeDoPosto(turno.postoId)} />
                ))}
              </ul>
            </Cartao>
          )}
          {dias.some(({ tipo }) => tipo !== 'folga') ? (
            <div className="flex flex-col gap-4 lg:grid lg:grid-cols-2 lg:items-start">
              <CalendarioDaEscala mes={mes} dias={dias} escolhido={escolhido} escolher={setEscolhido} hoje={hoje} />
              <div role="status">{dia && <DiaEscolhido dia={dia} hoje={hoje} />}</div>
            </div>
          ) : (
            <Vazio titulo="Nenhum turno neste mês" dica="Se você esperava um, fale com a sua supervisão." />
          )}
        </>
      )}
    </>
  )
}

/**
 * `Escala` is a separate component so that its reads start once there is an employee id to give
 * them.
 */
export function MinhaEscalaPage() {
  const { profile } = useAuth()
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Os seus dias de trabalho, e os turnos em que a operação espera a sua resposta." />
      {profile?.funcionarioId ? (
        <Escala funcionarioId={profile.funcionarioId} />
      ) : (
        <Vazio titulo={porQueNaoHaFicha(profile)} />
      )}
    </Pagina>
  )
}
