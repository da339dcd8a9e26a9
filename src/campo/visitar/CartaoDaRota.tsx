/*
 * Shows one route of the day as a card, with the action that fits its execution. Without an
 * execution it offers to start; while the route can still be done it offers to continue; after
 * that it shows the seal and the report of each stop. A closing request, when there is one, adds a
 * notice on its progress in any of the later states. Starting and continuing are left to the
 * parent's callbacks.
 */
import { Play } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { useRelatoriosDaRota } from '../acompanhar/relatorio/useRelatoriosDaRota'
import { RelatorioDoPosto } from './RelatorioDoPosto'
import type { RotaDoDia } from './rotasDoDia'
import { SeloDaRota } from './SeloDaRota'
import {
  aindaSeFaz,
  type ExecucaoVisita,
  faltasDaVisita,
  horaDaVisita,
  jaNaoContinua,
  momentoDaConclusao,
  type RotaDeVisita,
  type SituacaoDaExecucaoVisita,
  situacaoDaExecucaoVisita,
  textoDasFaltas,
} from './visitaEstado'

function detalhesDaRota({
  paradas,
  checklistId,
  checklistNome,
  obrigacoes,
  horaInicio,
  permanenciaMinMin,
}: RotaDeVisita) {
  // Parts that don't apply come out false, null, empty or 0 and are filtered away, so no stray
  // separators remain. A start of 08:00 and a minimum of 10 end the line with "início 08:00 · mín.
  // 10 min/posto"; a minimum of 0 leaves its part out.
  return [
    pluralizar(paradas.length, 'posto', 'postos'),
    checklistId && `checklist "${checklistNome || 'da visita'}"`,
    obrigacoes.length > 0 && `${pluralizar(obrigacoes.length, 'foto', 'fotos')} por posto`,
    horaInicio && `início ${horaInicio}`,
    permanenciaMinMin && `mín. ${permanenciaMinMin} min/posto`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Brings its own leading space, so callers attach it straight to the previous word and a missing
 * time leaves no gap.
 */
const as = (instante: string | null | undefined): string => (instante ? ` às ${horaDaVisita(instante)}` : '')

function Encerramento({ execucao, situacao }: { execucao: ExecucaoVisita; situacao: SituacaoDaExecucaoVisita }) {
  const { encerramento } = execucao
  // An execution without a closing request has nothing to tell, whatever its situation.
  if (!encerramento) return null
  const { origem, pedidoEm, motivo, justificativa, decididoPorNome, decididoEm, motivoRecusa } = encerramento
  // A request that came from the server with no justification gets a fixed explanation; any other
  // shows its reason and justification, whichever exist. The line below mentions a possible
  // refusal only while jaNaoContinua is false.
  if (situacao === 'aguardando_aprovacao')
    return (
      <Aviso gravidade="info">
        Pedido enviado{as(pedidoEm)}:{' '}
        {origem === 'servidor' && !justificativa
          ? 'a rota foi gravada como concluída sem completar e voltou para a base.'
          : [motivo, justificativa].filter(Boolean).join(' — ')}
        <p className="mt-1">
          {jaNaoContinua(encerramento)
            ? 'A base vai aprovar o encerramento; você é avisado.'
            : 'A base vai aprovar ou recusar; você é avisado.'}
        </p>
      </Aviso>
    )
  if (situacao === 'recusada')
    return (
      <Aviso>
        {decididoPorNome || 'A base'} recusou o encerramento{as(decididoEm)}: {motivoRecusa} Continue a rota.
      </Aviso>
    )
  // Situations other than these three render nothing, because React ignores false.
  return (
    situacao === 'encerrada_justificada' && (
      <Aviso gravidade="certo">
        Aprovada por {decididoPorNome || 'a base'}
        {as(decididoEm)}
        {justificativa && `: “${justificativa}”`}
      </Aviso>
    )
  )
}

/**
 * Kept as its own component so that the reports hook runs only when the card mounts it, which is
 * once the route can no longer be done. Called in the card itself, the hook would run for open
 * routes too.
 */
function RelatoriosDosPostos({ rota, execucao }: { rota: RotaDeVisita; execucao: ExecucaoVisita }) {
  const relatorios = useRelatoriosDaRota({ exec: execucao, rota })
  return (
    <section className="flex flex-col gap-3 border-t border-slate-200 pt-3 text-sm">
      <h4 className="font-semibold text-slate-900">Relatórios dos postos</h4>
      {rota.paradas.map(parada => {
        // Goes through the planned stops and not the recorded visits, so a stop nobody reached
        // still gets its line; visita is then undefined and no report is offered.
        const visita = execucao.visitas.find(({ postoId }) => postoId === parada.postoId)
        // Nothing missing reads as concluded with its time. Something missing reads as incomplete
        // if an arrival was recorded, and as not visited if it wasn't.
        const faltas = faltasDaVisita(visita)
        return (
          <section key={parada.postoId} aria-label={parada.postoNome} className="flex flex-col gap-1">
            <h5 className="font-medium">{parada.postoNome}</h5>
            <p className="text-slate-600">
              {!faltas.length && `Concluída às ${horaDaVisita(momentoDaConclusao(visita))}. ${visita?.resumo ?? ''}`}
              {faltas.length > 0 && (visita?.chegadaEm ? `Incompleta — ${textoDasFaltas(faltas)}.` : 'Não visitado.')}
            </p>
            {visita && <RelatorioDoPosto parada={parada} visita={visita} relatorios={relatorios} />}
          </section>
        )
      })}
    </section>
  )
}

interface Props extends RotaDoDia {
  /**
   * Blocks the start button and changes its label, so a start under way can't be asked for twice.
   */
  comecando: boolean
  aoIniciar: () => void
  aoContinuar: () => void
}

export function CartaoDaRota({ rota, execucao, comecando, aoIniciar, aoContinuar }: Props) {
  // Stays empty when there is no execution, and that is what brings up the start button.
  const situacao = execucao && situacaoDaExecucaoVisita(execucao)
  // False also when there is no execution, so the seal and the reports test execucao as well.
  const aberta = !!execucao && aindaSeFaz(execucao)
  const nome = rota.nome || 'Rota de visitas'
  return (
    <article aria-label={nome} className="cartao flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-3">
        <div className="min-w-0 flex-1 basis-48">
          <h3 className="font-semibold text-slate-900">
            {nome} {rota.diasSemana.length > 0 && <span className="text-sm font-normal text-slate-600">↻ semanal</span>}
          </h3>
          <p className="text-sm text-slate-600">{detalhesDaRota(rota)}</p>
          {execucao && execucao.data < hoje() && (
            <p className="text-sm text-amber-800">Começou em {diaBr(execucao.data)}</p>
          )}
        </div>
        {!situacao && (
          <Botao className="min-h-12" icone={<Play aria-hidden size={18} />} disabled={comecando} onClick={aoIniciar}>
            {comecando ? 'Iniciando…' : 'Iniciar'}
          </Botao>
        )}
        {aberta && (
          <Botao className="min-h-12" icone={<Play aria-hidden size={18} />} onClick={aoContinuar}>
            Continuar
          </Botao>
        )}
        {execucao && !aberta && <SeloDaRota execucao={execucao} />}
      </div>
      {execucao && situacao && <Encerramento execucao={execucao} situacao={situacao} />}
      {execucao && !aberta && <RelatoriosDosPostos rota={rota} execucao={execucao} />}
    </article>
  )
}
