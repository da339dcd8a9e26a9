/*
 * Turns a snapshot of the day's operation into short sentences for the central to act on.
 * listaDeAtencao passes the snapshot and one shared `agora` to a builder per subject; each builder
 * filters its own records and returns items. The results are joined, stripped of repeated texts
 * and sorted with the grave ones first. juntarIguais is a separate step over such a list, folding
 * items of the same especie and gravity into a titled group. Hours are compared as "HH:MM" text in
 * the zone of partesNoFuso, so the builders agree on what is today and what is already due.
 */
import type { ExecucaoChecklist, ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { fazARotina, horaLimiteDe, modeloAtivo, previstoNoDia } from '@/campo/checklists/rotinaDosChecklists'
import type { RotaDoDia } from '@/campo/visitar/rotasDoDia'
import type { VisitaAoPosto } from '@/campo/visitar/tipos'
import { resumoDasPendencias } from '@/campo/visitar/visitaEstado'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import type { Vistoria } from '@/frota/tipos'
import type { RondaSemTrilha } from '../acompanhar/rondaSemTrilha'
import { instanteDaHora } from '../baseamento/janelas'
import { deServico } from '../fazer/foraDeServico'
import { comQuemAindaAFaz } from '../fazer/quemAindaAFaz'
import { ehPontoBase, rodaNoDia, voltasAoAlcance } from '../programar/rondaProgramacao'
import type { EquipeDaRonda, Ronda } from '../tipos'
import { type Bateria, minutosSemSinal } from './situacaoDaPosicao'

export type AssuntoDaAtencao = 'ronda' | 'rota' | 'veiculo' | 'checklist' | 'pessoa'

/**
 * The texto also serves as identity: listaDeAtencao keeps one item per text, so two distinct
 * problems must read differently. An item without especie never enters a titled group.
 */
export interface ItemDeAtencao {
  assunto: AssuntoDaAtencao
  texto: string
  grave: boolean
  /** Quem escolher no mapa. */
  uid?: string
  /** O que ele tem em comum com os iguais a ele. */
  especie?: Especie
}

/**
 * Each pair is the singular and plural handed to pluralizar for a group title. Especie is derived
 * from these keys, so a new kind starts here.
 */
const ESPECIES = {
  ronda: ['ronda não feita', 'rondas não feitas'],
  vistoria: ['vistoria à espera de aprovação', 'vistorias à espera de aprovação'],
  checklist: ['checklist não preenchido', 'checklists não preenchidos'],
  semSinal: ['pessoa sem sinal', 'pessoas sem sinal'],
  rota: ['rota não iniciada', 'rotas não iniciadas'],
} as const
type Especie = keyof typeof ESPECIES

/**
 * With a titulo the group holds at least IGUAIS_PARA_JUNTAR items; without one it holds a single
 * item.
 */
export interface GrupoDeAtencao {
  /** "12 checklists não preenchidos"; um item sozinho não tem título. */
  titulo?: string
  itens: readonly ItemDeAtencao[]
}

const IGUAIS_PARA_JUNTAR = 3

/** Os alertas iguais, juntos no lugar do primeiro deles. */
export function juntarIguais(itens: readonly ItemDeAtencao[]): GrupoDeAtencao[] {
  // Gravity is part of the key, so "semSinal true" and "semSinal false" stay apart and a titled
  // group never mixes grave and mild. Items without especie fall back to their own text.
  const grupos = agruparPor(itens, ({ especie, grave, texto }) => (especie ? `${especie} ${grave}` : texto))
  return [...grupos.values()].flatMap((iguais): GrupoDeAtencao[] => {
    const especie = iguais[0]?.especie
    // Below the threshold the items stay separate, yet they come out together at the place of the
    // first: in rota, checklist, rota, the second rota moves up beside the first.
    if (!especie || iguais.length < IGUAIS_PARA_JUNTAR) return iguais.map(item => ({ itens: [item] }))
    const [um, varios] = ESPECIES[especie]
    return [{ titulo: pluralizar(iguais.length, um, varios), itens: iguais }]
  })
}

/** Sem notícia há mais tempo do que isto, a pessoa largou o serviço: já não é um alerta. */
const AINDA_E_DE_HOJE_MIN = 12 * 60
/**
 * Both signal limits are exceeded strictly: 15 minutes is still in contact and 16 is not; 60 is
 * not yet grave and 61 is.
 */
const SINAL_PERDIDO_MIN = 15
const SINAL_PERDIDO_GRAVE_MIN = 60
/**
 * Percentages, each inclusive. `descarregou` only chooses the wording for a lost signal, `baixa`
 * opens the warning while the signal is fresh, and `critica` makes that warning grave.
 */
const CARGA = { descarregou: 15, baixa: 20, critica: 10 }

type Equipes = ReadonlyMap<string, EquipeDaRonda>
type DeAlguem = Partial<Pick<Ronda, 'funcionarioId' | 'funcionarioNome' | 'postoId'>>

/** Só o nome de quem estava de serviço a essa hora: nas folgas de uma pessoa, a ronda dela é da equipe do posto. */
function comResponsavel(deQuem: DeAlguem, equipes: Equipes, quando: number): string {
  // `quando` must be the hour the task was due, not the present, or the name would follow today's
  // shift change. A posto with no known equipe keeps the recorded name; an equipe with nobody on
  // duty drops it.
  const { funcionarioNome: nome } = comQuemAindaAFaz(deQuem, deServico(equipes.get(deQuem.postoId ?? ''), quando))
  return nome ? ` — resp.: ${nome}` : ''
}

/**
 * Zero padding is what lets the hours be compared as text: 9h05 becomes "09:05", which sorts
 * before "14:00", whereas "9:05" would sort after it.
 */
const naMesmaHora = (agora: number) => {
  const { dataISO: hoje, hora, minuto } = partesNoFuso(agora)
  return { hoje, hora: [hora, minuto].map(parte => String(parte).padStart(2, '0')).join(':') }
}

/**
 * Takes one of two paths per ronda. With neither horarios nor a ponto base it is judged once, by
 * horaFim; otherwise voltasAoAlcance says how each volta or período stands.
 */
function dasRondas(
  { rondas, execucoes, equipes }: Pick<OQueSeVigia, 'rondas' | 'execucoes' | 'equipes'>,
  agora: number,
): ItemDeAtencao[] {
  const { hoje, hora: horaDeAgora } = naMesmaHora(agora)
  const porRonda = agruparPor(execucoes, ({ rondaId }) => rondaId)
  return rondas
    .filter(({ status }) => status !== 'Inativo')
    .flatMap((ronda): ItemDeAtencao[] => {
      const { id, nome, horarios, horaFim } = ronda
      const daRonda = porRonda.get(id) ?? []
      const ehBase = ehPontoBase(ronda)
      if (!ehBase && !horarios?.length) {
        // The limit is inclusive: a horaFim of "15:00" has already ended at 15:00. Days on which
        // the ronda does not run, or nobody is expected, raise nothing.
        const acabou =
          !!horaFim && horaFim <= horaDeAgora && rodaNoDia(ronda, agora) && !naoSeEsperaNinguem(ronda, hoje)
        // One concluded execution dated today is enough to silence the alert. An execution merely
        // begun does not, since the sentence is about conclusion.
        if (!acabou || daRonda.some(({ data, status }) => data === hoje && status === 'concluida')) return []
        const texto = `Ronda "${nome}" (até ${horaFim}) não foi concluída hoje${comResponsavel(ronda, equipes, instanteDaHora(hoje, horaFim))}.`
        return [{ assunto: 'ronda', especie: 'ronda', texto, grave: true }]
      }
      return voltasAoAlcance(ronda, daRonda, agora).flatMap(({ hora, data, status }): ItemDeAtencao[] => {
        // A que passou da meia-noite sem ninguém começar só se sabe perdida no dia seguinte.
        const deOntem = !ehBase && data < hoje ? ' de ontem' : ''
        const quando = `${ehBase ? 'Período' : 'Volta'} das ${hora}${deOntem}`
        if (status === 'perdida') {
          const feita = ehBase ? 'realizado' : 'realizada'
          // Uses the volta's own date, so a volta lost yesterday is matched with whoever was on
          // duty yesterday.
          const responsavel = comResponsavel(ronda, equipes, instanteDaHora(data, hora))
          const texto = `${quando} da ronda "${nome}" não foi ${feita}${responsavel}.`
          return [{ assunto: 'ronda', especie: 'ronda', texto, grave: true }]
        }
        // Statuses other than perdida and aguardando raise nothing. With horarios 14:00, 15:00 and
        // 20:00 seen at 15:00, the first is lost, the second is waiting and the third stays out.
        if (status !== 'aguardando') return []
        const texto = `${quando} da ronda "${nome}" está na hora — aguardando o guarda iniciar.`
        return [{ assunto: 'ronda', texto, grave: false }]
      })
    })
}

const ESPECIE_DA_VISTORIA = { Retirada: 'de retirada', Devolução: 'de devolução', Mensal: 'mensal' } as const

/**
 * Age does not matter here: a vistoria stays on the list for as long as its status is Pendente,
 * which is why no `agora` is taken.
 */
const dasVistorias = (vistorias: readonly Vistoria[]): ItemDeAtencao[] =>
  vistorias
    .filter(({ status }) => status === 'Pendente')
    .map(({ tipo, placa, motoristaNome }) => ({
      assunto: 'veiculo',
      especie: 'vistoria',
      texto: `Vistoria ${ESPECIE_DA_VISTORIA[tipo]} do veículo ${placa || 'sem placa informada'}${motoristaNome ? ` (${motoristaNome})` : ''} aguardando aprovação.`,
      grave: false,
    }))

function dosChecklists(
  { checklists, checklistsFeitos, equipes }: Pick<OQueSeVigia, 'checklists' | 'checklistsFeitos' | 'equipes'>,
  agora: number,
): ItemDeAtencao[] {
  const { hoje, hora } = naMesmaHora(agora)
  const deHoje = agruparPor(
    checklistsFeitos.filter(({ data }) => data === hoje),
    ({ checklistId }) => checklistId,
  )
  return checklists.flatMap((modelo): ItemDeAtencao[] => {
    const limite = horaLimiteDe(modelo)
    // The limit is inclusive here too: at 15:00 a checklist due at "15:00" is already late. Models
    // meant for visits have no daily deadline in this list.
    if (!modeloAtivo(modelo) || !limite || modelo.paraVisita || limite > hora || !previstoNoDia(modelo, hoje)) return []
    // Among today's executions that fulfil this routine, the latest by `em` decides, so a later
    // complete one replaces an earlier one with pendências. toSorted leaves the grouped array
    // untouched.
    const feito = deHoje
      .get(modelo.id)
      ?.filter(execucao => fazARotina(modelo, execucao))
      .toSorted((a, b) => compararTexto(a.em, b.em))
      .at(-1)
    if (!feito) {
      // Asked only when nothing was filled in: a checklist that was filled with pendências is
      // still reported on a day when nobody was expected.
      if (naoSeEsperaNinguem(modelo, hoje)) return []
      const responsavel = comResponsavel(modelo, equipes, instanteDaHora(hoje, limite))
      const texto = `Checklist "${modelo.nome}" (até ${limite}) não foi preenchido hoje${responsavel}.`
      return [{ assunto: 'checklist', especie: 'checklist', texto, grave: true }]
    }
    if (feito.status !== 'com_pendencias') return []
    const pendencias = feito.respostas.filter(({ ok }) => !ok).map(({ nome }) => nome)
    const texto = `Checklist "${modelo.nome}" com pendências: ${pendencias.join(', ')} (${feito.funcionarioNome}).`
    return [{ assunto: 'checklist', texto, grave: false }]
  })
}

/**
 * Gives at most one item per person. A lost signal comes before the battery, which then only helps
 * to explain the silence.
 */
function dasPessoas(
  posicoes: readonly PosicaoAoVivo[],
  baterias: ReadonlyMap<string, Bateria>,
  agora: number,
): ItemDeAtencao[] {
  return posicoes.flatMap((posicao): ItemDeAtencao[] => {
    const { uid, nome } = posicao
    const minutos = minutosSemSinal(posicao, agora)
    const bateria = baterias.get(uid)
    // Null covers both an unknown battery and one that is charging; in either case the level
    // neither explains a silence nor raises a warning.
    const carga = bateria && !bateria.carregando ? bateria.nivel : null
    // Example: 70 minutes of silence with 14% left falls inside the window, 14 is within the 15 of
    // `descarregou`, and 70 exceeds 60, so the item blames the battery and is grave.
    if (minutos > SINAL_PERDIDO_MIN && minutos < AINDA_E_DE_HOJE_MIN) {
      const descarregou = carga !== null && carga <= CARGA.descarregou
      const texto = descarregou
        ? `${nome} sem sinal há ${minutos} min — estava com ${carga}% de bateria: provavelmente descarregou.`
        : `${nome} sem sinal há ${minutos} min (app fechado ou GPS desligado).`
      return [{ assunto: 'pessoa', especie: 'semSinal', uid, texto, grave: minutos > SINAL_PERDIDO_GRAVE_MIN }]
    }
    // Silences of twelve hours or more also reach this line. The first condition discards them, so
    // an old battery reading is not presented as current.
    if (minutos > SINAL_PERDIDO_MIN || carga === null || carga > CARGA.baixa) return []
    const texto = `${nome} está com ${carga}% de bateria e não está carregando — avise para pôr no carregador.`
    return [{ assunto: 'pessoa', uid, texto, grave: carga <= CARGA.critica }]
  })
}

/**
 * A visit lacking a readable arrival or departure is not judged. The comparison is strict: with a
 * minimum of 10, a stay of 4 minutes counts and one of exactly 10 does not.
 */
const foiRelampago = ({ chegadaEm, saidaEm }: VisitaAoPosto, minimoMin: number): boolean => {
  const chegada = paraMs(chegadaEm)
  const saida = paraMs(saidaEm)
  return chegada !== null && saida !== null && saida - chegada < minimoMin * 60_000
}

function dasRotas(rotas: readonly RotaDoDia[], agora: number): ItemDeAtencao[] {
  const { hora } = naMesmaHora(agora)
  return rotas.flatMap(({ rota, execucao, semQuemAFaca }): ItemDeAtencao[] => {
    const { supervisorNome: supervisor, horaInicio, permanenciaMinMin } = rota
    const item = (texto: string, grave = true): ItemDeAtencao => ({ assunto: 'rota', texto, grave })
    // Comes first and ends the matter: with nobody to do the route, its start and its visits are
    // not examined.
    if (semQuemAFaca)
      return [item(`Rota de visitas sem ninguém: ${supervisor} está fora hoje. Passe-a a outra pessoa.`)]
    if (!execucao)
      return horaInicio && hora > horaInicio
        ? [
            {
              ...item(`Rota de visitas de ${supervisor} (prevista ${horaInicio}) ainda não foi iniciada.`),
              especie: 'rota',
            },
          ]
        : []

    const itens: ItemDeAtencao[] = []
    if (execucao.status === 'aguardando_aprovacao')
      itens.push(item(`Rota de ${supervisor} encerrada com pendência — aprove ou recuse em Operações → Visitas.`))
    if (execucao.status === 'concluida') {
      const { naoVisitados, obrigacoesPendentes } = resumoDasPendencias(execucao)
      if (naoVisitados)
        itens.push(item(`Rota de ${supervisor} concluída com ${naoVisitados} posto(s) não visitado(s).`))
      if (obrigacoesPendentes)
        itens.push(item(`Rota de ${supervisor}: ${obrigacoesPendentes} obrigação(ões) sem foto.`, false))
    }
    // A route without a minimum stay gets 0, which turns the check off. It runs whatever the
    // execution's status, so a short visit shows up while the route is still under way.
    const minimo = permanenciaMinMin ?? 0
    const relampagos = execucao.visitas.filter(visita => minimo > 0 && foiRelampago(visita, minimo)).length
    if (relampagos)
      itens.push(
        item(`⚡ Rota de ${supervisor}: ${relampagos} visita(s) relâmpago — ficou menos de ${minimo}min no posto.`),
      )
    return itens
  })
}

export interface OQueSeVigia {
  rondas: readonly Ronda[]
  execucoes: readonly RondaSemTrilha[]
  vistorias: readonly Vistoria[]
  checklists: readonly ModeloChecklist[]
  checklistsFeitos: readonly ExecucaoChecklist[]
  posicoes: readonly PosicaoAoVivo[]
  /** Pelo uid de quem usa o aparelho. */
  baterias: ReadonlyMap<string, Bateria>
  rotas: readonly RotaDoDia[]
  /** De cada posto com rondas. */
  equipes: Equipes
}

/** O que pede uma ação da central agora, o grave primeiro. */
export function listaDeAtencao(vigiado: OQueSeVigia, agora: number): ItemDeAtencao[] {
  // This order survives inside each gravity. When texts repeat, the Map keeps the place of the
  // first item and the contents of the last.
  const itens = [
    ...dasRondas(vigiado, agora),
    ...dasVistorias(vigiado.vistorias),
    ...dosChecklists(vigiado, agora),
    ...dasPessoas(vigiado.posicoes, vigiado.baterias, agora),
    ...dasRotas(vigiado.rotas, agora),
  ]
  // Duas rotas da mesma pessoa à espera dizem o mesmo: uma frase basta.
  const semRepetir = [...new Map(itens.map(item => [item.texto, item])).values()]
  // Grave counts as 1 and the rest as 0. The sort is stable, so items of equal gravity keep the
  // order in which the builders gave them.
  return semRepetir.sort((a, b) => Number(b.grave) - Number(a.grave))
}
