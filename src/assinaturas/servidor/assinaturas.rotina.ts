/*
 * Hourly upkeep of each environment's documents. It brings expired ones up to date, empties the
 * trash that is due, frees deliveries and sealings that stopped halfway, retries links that did
 * not go out, sends reminders and marks documents nobody can sign any more. The steps share the
 * environment and one reading of the clock, and run one after another. Changes to a live envelope
 * made here go through naMesa, which hands over the envelope to alter, while permanent deletion
 * has its own transaction.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { morreu } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diasEntre } from '@/data/calendario/dias'
import { diaNoFuso, partesNoFuso } from '@/data/calendario/fuso'
import { HORAS_DO_LEMBRETE } from '../envelope/constantes'
import { estaNaLixeira } from '../envelope/guarda'
import { horasDosLembretes } from '../envelope/lembrete'
import { quemEstaNaVez } from '../envelope/situacao'
import type { Envelope, Signatario, SituacaoDoEnvelope } from '../tipos'
import { apagarDeVez } from './apagarDeVez'
import { lembrar, repetirOsQueEsperam } from './entregarLinks'
import { naMesa } from './naMesa'
import { marcarSemQuemAssine } from './semQuemAssine'

const UM_MINUTO = 60_000
const UMA_HORA = 60 * UM_MINUTO
const ENTREGA_PARADA_MS = 10 * UM_MINUTO
const SELAGEM_PARADA_MS = 30 * UM_MINUTO

type NoAmbiente = readonly [meios: Meios, ambiente: string]

const colecao = (ambiente: string) => `orgs/${ambiente}/assinaturas` as const

const naSituacao = ({ banco }: Meios, ambiente: string, situacao: SituacaoDoEnvelope) =>
  banco.paginas<Envelope>(colecao(ambiente), { filtros: [['situacao', '==', situacao]] }, 200)

/** Se é a hora de lembrar esta pessoa: o dia em que o link chegou não conta. */
export function horaDeLembrar(
  { lembrete, lembreteACadaDias = 0 }: Pick<Envelope, 'lembrete' | 'lembreteACadaDias'>,
  { enviadoEm, lembradoEm }: Pick<Signatario, 'enviadoEm' | 'lembradoEm'>,
  agora: Date,
): boolean {
  // A rotina que falhou no meio roda de novo.
  if (lembradoEm && agora.getTime() - Date.parse(lembradoEm) < UMA_HORA) return false
  const { hora, dataISO } = partesNoFuso(agora)
  // Counts calendar days in the business time zone, not spans of 24 hours: a link sent at 23:50 is
  // one day old ten minutes later. Without a sending date the count is 0, and no reminder goes
  // out.
  const dias = enviadoEm ? (diasEntre(diaNoFuso(enviadoEm), dataISO) ?? 0) : 0
  if (dias < 1) return false
  // The lembrete setting wins over the plain interval. With porDias 5, reminders may go on days 1
  // to 5 after sending, at each hour its daily count yields.
  if (lembrete) return dias <= lembrete.porDias && horasDosLembretes(lembrete.vezesPorDia).includes(hora)
  // With an interval of 3, days 3, 6 and 9 qualify, at the hour used for one reminder a day. An
  // interval of 0, also the default, means no reminders.
  return lembreteACadaDias > 0 && dias % lembreteACadaDias === 0 && horasDosLembretes(1).includes(hora)
}

/** A situação guardada segue o relógio, para os avisos e para quem só lê o que está guardado. */
async function vencer([{ banco }, ambiente]: NoAmbiente, agora: Date): Promise<void> {
  const filtros: Filtro[] = [
    ['situacao', '==', 'em_curso'],
    ['prazoEm', '<', agora.toISOString()],
  ]
  // The callback is empty because this step has no change of its own to make; it relies on naMesa
  // to bring the stored situation up to the clock.
  for await (const vencidos of banco.paginas<Envelope>(colecao(ambiente), { filtros }, 200))
    for (const { id } of vencidos) await naMesa(banco, ambiente, id, () => {})
}

async function jaMorreu([{ banco }, ambiente]: NoAmbiente, { funcionarioId }: Signatario): Promise<boolean> {
  // A signer with no employee record attached, or whose record is gone, counts as living and still
  // gets reminders.
  const ficha = funcionarioId && (await banco.ler<Funcionario>(`orgs/${ambiente}/funcionarios/${funcionarioId}`))
  return !!ficha && morreu(ficha)
}

async function lembrarQuemFalta(aqui: NoAmbiente, agora: Date): Promise<void> {
  const [meios, ambiente] = aqui
  const { hora, dataISO } = partesNoFuso(agora)
  // The closing hour is already outside the window: the hour equal to ate sends nothing.
  if (hora < HORAS_DO_LEMBRETE.de || hora >= HORAS_DO_LEMBRETE.ate) return
  for await (const envelopes of naSituacao(meios, ambiente, 'em_curso'))
    for (const envelope of envelopes) {
      if (estaNaLixeira(envelope)) continue
      const pessoas: Signatario[] = []
      // The clock is tested before the employee record is read, so the database is asked only
      // about people due a reminder in this run.
      for (const pessoa of quemEstaNaVez(envelope))
        if (horaDeLembrar(envelope, pessoa, agora) && !(await jaMorreu(aqui, pessoa))) pessoas.push(pessoa)
      // The last argument joins local day and hour, so two runs within the same hour pass the same
      // text.
      if (pessoas.length) await lembrar(meios, ambiente, envelope, pessoas, `${dataISO}T${hora}`)
    }
}

/** O servidor pode ter caído no meio de uma entrega, ou de uma selagem. */
async function retomarOQueParou([meios, ambiente]: NoAmbiente, agora: Date): Promise<void> {
  // A missing date does not count as stopped, and neither does one exactly at the limit.
  const parou = (desde: string | undefined, ms: number) => !!desde && agora.getTime() - Date.parse(desde) > ms
  for (const situacao of ['em_curso', 'selando'] as const)
    for await (const envelopes of naSituacao(meios, ambiente, situacao))
      for (const { id, signatarios = [], selagemPedidaEm } of envelopes) {
        const entregaParada = ({ saindoEm }: Signatario) => parou(saindoEm, ENTREGA_PARADA_MS)
        // Sem a marca, o gatilho manda o link a quem ainda falta.
        if (situacao === 'em_curso' && signatarios.some(entregaParada))
          await naMesa(meios.banco, ambiente, id, ({ envelope }) => {
            // The filter runs again on the envelope naMesa hands over: a delivery restarted since
            // the page was read has a recent mark, and must keep it.
            for (const pessoa of envelope.signatarios!.filter(entregaParada)) delete pessoa.saindoEm
          })
        if (situacao === 'selando' && parou(selagemPedidaEm, SELAGEM_PARADA_MS))
          await naMesa(meios.banco, ambiente, id, ({ envelope, agora }) => {
            // This agora comes from naMesa as text and hides the outer Date. The new date also
            // restarts the 30-minute wait, so the next run does not pick the same sealing again
            // before that time is up.
            envelope.selagemPedidaEm = agora
          })
      }
}

async function mandarOQueNaoSaiu([meios, ambiente]: NoAmbiente): Promise<void> {
  // A false answer ends the whole pass for this environment, not just this envelope; the remaining
  // documents wait for a later run.
  for await (const envelopes of naSituacao(meios, ambiente, 'em_curso'))
    for (const envelope of envelopes) if (!(await repetirOsQueEsperam(meios, ambiente, envelope))) return
}

async function esvaziarALixeira([meios, ambiente]: NoAmbiente, agora: Date): Promise<void> {
  const vencidos = await meios.banco.buscar<Envelope>(colecao(ambiente), {
    filtros: [
      ['naLixeira', '==', true],
      ['lixeira.apagarEm', '<=', agora.toISOString()],
    ],
  })
  // The query only picks candidates. apagarDeVez checks the trash, the date and any legal hold
  // again inside its transaction, and may leave the document where it is.
  for (const { id } of vencidos) await apagarDeVez(meios, ambiente, id)
}

export default rotinaPorAmbiente({
  quando: '5 * * * *',
  // Runs at minute 5 of each hour. No step catches errors here, so one that fails keeps the later
  // ones from running this time.
  async executar({ ambiente, marcada }, meios) {
    const aqui = [meios, ambiente] as const
    const agora = new Date()
    // Expiry goes first because the later steps page through whatever is still stored as em_curso.
    await vencer(aqui, agora)
    await esvaziarALixeira(aqui, agora)
    await retomarOQueParou(aqui, agora)
    await mandarOQueNaoSaiu(aqui)
    // A hora marcada: a que ficou para trás numa parada do servidor não manda lembretes de madrugada.
    if (agora.getTime() - marcada.getTime() < UMA_HORA) await lembrarQuemFalta(aqui, agora)
    await marcarSemQuemAssine(meios, ambiente, naSituacao(meios, ambiente, 'em_curso'))
  },
})
