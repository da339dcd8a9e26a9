/*
 * Every minute, per company, asks crews on the road whether they are well and raises alerts nobody
 * has taken on. For each mission on the road, one transaction moves its proof of life a single
 * step: schedule, ask, close or declare silence. Silence opens an alert and calls the central; a
 * due question goes to the crew's phones. Afterwards, level 1 alerts left untouched for five
 * minutes go to level 2 and the central is called again.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { avisarNosTelefones } from '@/comunicacao/telefone/servidor/avisarNosTelefones'
import { paraMs } from '@/data/calendario/fuso'
import { normalizarAlerta, normalizarEscolta } from '../normalizar'
import { marcarProximaProva, pedirProvaDeVida, viaturasSemResposta } from '../pedidoDeProva'
import type { Escolta } from '../tipos'
import { ALERTAS, estaNaRua, NA_RUA, type TipoDeAlerta } from '../vocabulario'
import { caminhoDaEscolta } from './abrirEscolta'
import { abrirAlerta, idDoSilencio } from './alertas'
import { chamarACentral, missoesNaRua } from './naRua'

const SOBE_DEPOIS_DE_MS = 5 * 60_000
/**
 * An empty string means it has not happened yet. The same filters decide which companies have work
 * and which alerts may be raised, so both questions stay in step.
 */
const POR_ASSUMIR: Filtro[] = [
  ['assumidoEm', '==', ''],
  ['encerradoEm', '==', ''],
  ['nivel', '==', 1],
]

/**
 * With no question pending, it waits for the next time, asks when that time comes, or only
 * schedules one if none is set. With a question pending, it waits for the deadline and then looks
 * for vehicles that did not answer.
 */
async function provarQueEstaoBem(meios: Meios, ambiente: string, id: string): Promise<void> {
  const agora = Date.now()
  const caminho = caminhoDaEscolta(ambiente, id)
  // The transaction only returns what has to be said; the messages leave after it has finished, so
  // nobody is told of a change that was not stored.
  const avisar = await meios.banco.transacao(async t => {
    const guardada = await t.ler<Escolta>(caminho)
    if (!guardada || !estaNaRua(guardada)) return null
    const escolta = normalizarEscolta(guardada, id)
    const { provaVida } = escolta
    if (!provaVida.pendenteDesde) {
      const proxima = paraMs(provaVida.proximaEm)
      if (proxima !== null && proxima > agora) return null
      const pedir = proxima !== null
      t.atualizar(caminho, {
        provaVida: pedir ? pedirProvaDeVida(provaVida, agora) : marcarProximaProva(provaVida, agora),
      })
      return pedir ? { escolta } : null
    }
    // An unreadable deadline counts as 0, that is, already past, so a pending question cannot stay
    // open for ever because of it.
    if ((paraMs(provaVida.pendenteAte) ?? 0) > agora) return null
    const eventos = await t.buscar(`orgs/${ambiente}/escoltas_eventos`, {
      filtros: [['escoltaId', '==', id]],
    })
    const placas = viaturasSemResposta(escolta, eventos).map(({ placa, nome }) => placa || nome)
    if (!placas.length) {
      t.atualizar(caminho, { provaVida: marcarProximaProva(provaVida, agora) })
      return null
    }
    const texto = `Ninguém respondeu ao "Está tudo bem?": ${placas.join(', ')}.`
    const alerta = { id: idDoSilencio(escolta), escoltaId: id, tipo: 'sem_resposta', texto } as const
    return (await abrirAlerta(t, ambiente, alerta, new Date(agora))) ? { escolta, texto } : null
  })
  if (!avisar) return
  const { escolta, texto } = avisar
  // Only the silence branch returns a text; without one, the question itself has just been opened
  // and goes to the crew.
  if (texto)
    await chamarACentral(meios, ambiente, escolta, { titulo: `${ALERTAS.sem_resposta} — ${escolta.codigo}`, texto })
  else
    await avisarNosTelefones(meios, ambiente, escolta.equipeUids, {
      titulo: 'Está tudo bem?',
      texto: 'Abra a escolta e responda à central.',
      tela: 'minha-escolta',
    })
}

async function subirOsQueNinguemAssumiu(meios: Meios, ambiente: string): Promise<void> {
  const alertas = `orgs/${ambiente}/escoltas_alertas` as const
  // ISO times in UTC sort as text in time order, so the query can compare strings: at 12:10 the
  // limit is 12:05, and an alert opened at 12:04 is found.
  const limite = new Date(Date.now() - SOBE_DEPOIS_DE_MS).toISOString()
  const parados = await meios.banco.buscar(alertas, {
    filtros: [...POR_ASSUMIR, ['abertoEm', '<=', limite]],
  })
  for (const { id } of parados) {
    const subiu = await meios.banco.transacao(async t => {
      const alerta = normalizarAlerta(await t.ler(`${alertas}/${id}`), id)
      // The search ran outside this transaction, so someone may have taken on or closed the alert
      // since. The level check keeps the same alert from calling the central twice.
      if (alerta.assumidoEm || alerta.encerradoEm || alerta.nivel === 2) return null
      t.atualizar(`${alertas}/${id}`, { nivel: 2 })
      return alerta
    })
    const guardada = subiu && (await meios.banco.ler<Escolta>(caminhoDaEscolta(ambiente, subiu.escoltaId)))
    // Skips alerts that were not raised here and those whose mission no longer exists; in the
    // second case the alert stays at level 2 without a call.
    if (!guardada) continue
    const escolta = normalizarEscolta(guardada, subiu.escoltaId)
    const rotulo = ALERTAS[subiu.tipo as TipoDeAlerta] ?? 'Alerta'
    const aviso = { titulo: `${rotulo} sem resposta da central — ${escolta.codigo}`, texto: subiu.texto }
    await chamarACentral(meios, ambiente, escolta, aviso, true)
  }
}

export default rotinaPorAmbiente({
  quando: '* * * * *',
  ondeHaTrabalho: () => [
    { colecao: 'escoltas', filtros: [['status', 'in', [...NA_RUA]]] },
    // De qualquer hora: um alerta pode fazer os cinco minutos entre esta pergunta e a vez da empresa.
    { colecao: 'escoltas_alertas', filtros: POR_ASSUMIR },
  ],
  async executar({ ambiente }, meios) {
    for (const id of await missoesNaRua(meios.banco, ambiente)) await provarQueEstaoBem(meios, ambiente, id)
    await subirOsQueNinguemAssumiu(meios, ambiente)
  },
})
