/*
 * Runs every five minutes for an environment and rings the phones of those who answer for a house
 * where people are still inside after the night ended. It narrows the events to open nights, then
 * to those past their end plus the configured tolerance, and loads the people only if one is left.
 * For each night it picks the listeners, and alarmar records who has been rung, so the next run
 * does not ring them again.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { porNaTela } from '@/comunicacao/telefone/servidor/porNaTela'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { estaoTodasFora } from '@/escalas/conferir/servidor/quemNaoTrabalha'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { atoresBloqueados, atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import { fimPrevistoDoEvento } from '../../noite/horasDaNoite'
import type { Evento } from '../../tipos'
import { estaAberta, semSaidaDepoisDoFim } from '../eventoAoVivo'

/** Os que hoje podem ter acabado: o de ontem à noite acaba de madrugada. */
const quePodemAcabar = (hoje: Dia): Filtro[] => [
  ['data', '>=', somarDias(hoje, -1)],
  ['data', '<=', hoje],
]

/** Aqui também o Admin só responde pelas casas que marcou. */
const respondePor = ({ permissoes }: Ator, casa: string): boolean =>
  permissoes?.recebeAlertasEventos === true &&
  (!permissoes.casasPermitidas?.length || permissoes.casasPermitidas.includes(casa))

/** A quem o alarme de uma noite já tocou: fica à parte, porque todos os telefones leem os eventos. */
export interface AlarmeDaNoite {
  uids: string[]
  /** O fim que a noite tinha então: prolongada, toca outra vez se alguém ficar lá depois do novo. */
  fim: number
}

async function alarmar({ banco }: Meios, raiz: string, evento: Evento, dentro: number, uids: string[]) {
  const fim = fimPrevistoDoEvento(evento) ?? 0
  const texto = `${dentro} pessoa(s) sem check-out em ${evento.localNome || evento.nome}, que acabou às ${horaDoInstante(fim)}.`
  const caminho = `${raiz}/eventos_alarmes/${evento.id}` as const
  // Reading the record, placing the alarms and saving the new list share one transaction, so the
  // list matches what was placed.
  await banco.transacao(async t => {
    const alarme = await t.ler(caminho)
    // The old list holds while the end is the same or earlier. A night rung for 05:00 and then
    // prolonged to 06:00 starts with nobody warned.
    const avisados = alarme && fim <= alarme.fim ? alarme.uids : []
    const novos: string[] = []
    // Whoever could not get the alarm on screen stays out of the list, and a later run tries
    // again.
    for (const uid of uids)
      if (!avisados.includes(uid) && (await porNaTela(t, raiz, uid, { texto, de: 'Eventos', alarme: true })))
        novos.push(uid)
    if (novos.length) t.gravar(caminho, { uids: [...avisados, ...novos], fim })
  })
}

export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  // Same window as the search in executar; the two must change together.
  ondeHaTrabalho: () => [{ colecao: 'eventos', filtros: quePodemAcabar(diaNoFuso(Date.now())) }],
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const agora = Date.now()
    const hoje = diaNoFuso(agora)
    const eventos = await banco.buscar(`${raiz}/eventos`, { filtros: quePodemAcabar(hoje) })
    const abertos = eventos.filter(evento => estaAberta(evento, hoje))
    // Leaving here also avoids an 'in' filter with an empty list.
    if (!abertos.length) return
    // Without this setting the tolerance is undefined, which semSaidaDepoisDoFim takes as 0.
    const minutos = (await banco.ler(`${raiz}/config/eventos`))?.minutosCobrancaCheckout
    const presencas = await banco.buscar(`${raiz}/eventos_presencas`, {
      filtros: [['eventoId', 'in', abertos.map(({ id }) => id)]],
    })
    const passaram = abertos.flatMap(evento => {
      const daNoite = presencas.filter(({ eventoId }) => eventoId === evento.id)
      const dentro = semSaidaDepoisDoFim(evento, daNoite, agora, minutos).length
      return dentro ? [{ evento, dentro }] : []
    })
    if (!passaram.length) return
    const [pessoas, bloqueadas] = await Promise.all([
      atoresDoAmbiente(meios, ambiente),
      atoresBloqueados(meios, ambiente),
    ])
    for (const { evento, dentro } of passaram) {
      const { id, ...dados } = evento
      const administram = pessoas.filter(
        quem => temPapel(quem, 'Admin') && estaAoAlcance('eventos', quem, { id, dados }),
      )
      // Blocked people go in as candidates, so a house whose one listener is blocked is not
      // mistaken for a house nobody answers for. The includes test compares by reference and works
      // because both lists hold the same objects.
      const ouvem = quemAindaOuve(
        [...pessoas, ...bloqueadas].filter(quem => respondePor(quem, evento.localId)),
        quem => pessoas.includes(quem),
        administram,
      )
      const ninguemTrabalha = await estaoTodasFora(banco, raiz, ouvem, hoje)
      // The administrators join when the listeners are all away. The Set keeps someone who is in
      // both groups from being rung twice.
      const uids = [...new Set([...ouvem, ...(ninguemTrabalha ? administram : [])].map(({ uid }) => uid))]
      if (uids.length) await alarmar(meios, raiz, evento, dentro, uids)
    }
  },
})
