/*
 * Builds the sample checklists for the demonstration: templates, filled-in runs for the past
 * weeks, their signatures, and the corrections that failed items open. For each routine, gerar
 * picks a place, makes the template and walks day by day up to today, calling preencher for the
 * days on which it is due. The failures of each run become actions, which andamento then closes,
 * assigns or leaves open according to age and position. Random choices are seeded from ids and
 * days, so the same template and day give the same answers; the order of the draws is part of that
 * result.
 */
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import {
  type Acervo,
  type DocumentoDeExemplo,
  documento,
  type FotoDeExemplo,
  type ParteDaDemonstracao,
} from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { RUBRICA } from '@/data/demonstracao/rubrica'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { AcaoDoChecklist } from './acoes'
import {
  type AssinaturaDoChecklist,
  type ExecucaoChecklist,
  type ItemDoChecklist,
  lerItem,
  lerModelo,
  type ModeloChecklist,
  notaDoPreenchimento,
  type RespostaDoItem,
  respostasDoChecklist,
  resultadoDoItem,
  statusDaExecucao,
} from './checklistMotor'
import { formularioDoModelo, registroDoModelo } from './modelos/formularioDoModelo'
import { MODELOS_PRONTOS } from './modelos/modelosProntos'
import { acoesDaExecucao } from './servidor/planoDeAcao'

/**
 * The loop counts from 60 down to 0, so it covers 61 days including today. Templates are dated as
 * created on the first of them.
 */
const DIAS = 60
const DIAS_POR_RESOLVER = 5

interface Rotina extends Partial<ModeloChecklist> {
  /** Do modelo pronto de que parte; sem ele, os itens vêm em `itens`. */
  pronto?: string
  /** O posto em que se faz: o da pessoa que entra como colaborador, ou a ordem dele na lista. */
  posto: 'dele' | number
  /**
   * The earliest moment of the run; preencher adds up to 55 minutes.
   */
  hora: string
}

const TODA_SEGUNDA = [1]
/**
 * The position in this list forms the template id, and that id seeds the draws. Inserting a
 * routine in the middle renames the ones after it and changes their sample answers; appending at
 * the end does not.
 */
const ROTINAS: readonly Rotina[] = [
  {
    pronto: 'abertura-do-posto',
    posto: 'dele',
    hora: '06:05',
    horaLimite: '07:00',
    diasSemana: [1, 4],
    exigirQr: true,
  },
  { pronto: 'portaria-e-acesso', posto: 'dele', hora: '14:05', horaLimite: '15:00' },
  { pronto: 'ronda-noturna', posto: 1, hora: '00:05', horaLimite: '01:00', exigirAssinatura: true },
  {
    pronto: 'areas-comuns',
    posto: 2,
    hora: '09:30',
    horaLimite: '10:00',
    diasSemana: [1, 3, 5],
    enviarAoCliente: true,
  },
  { pronto: 'limpeza-de-banheiros', posto: 3, hora: '11:00', diasSemana: [2, 5] },
  { pronto: 'efetivo-e-documentos', posto: 4, hora: '10:40', diasSemana: TODA_SEGUNDA },
  { pronto: 'manutencao-predial', posto: 5, hora: '13:20', diasSemana: TODA_SEGUNDA },
  { pronto: 'gerador-e-bombas', posto: 1, hora: '08:50', diasSemana: [6], status: 'Inativo' },
  {
    nome: 'Registro da obra do estacionamento',
    posto: 2,
    hora: '16:00',
    diasSemana: [5],
    itens: [
      lerItem({ id: 'andamento', nome: 'Foto do andamento', tipo: 'foto' }),
      lerItem({ id: 'efetivo', nome: 'Quem trabalhou hoje', tipo: 'texto' }),
    ],
  },
]

const NOTAS_DO_PROBLEMA = [
  'Avisei a manutenção do prédio.',
  'Já estava assim no turno anterior.',
  'Isolei o local e pedi a peça.',
  'Falta material: pedido feito hoje.',
]

/**
 * A photo item gets an empty answer here, because preencher attaches the picture itself. For a
 * number without limits the middle of 2 and 8 is 5, and the draw makes it 5 or 6.
 */
function respostaBoa(item: ItemDoChecklist, sorteio: Sorteio): RespostaDoItem {
  if (item.tipo === 'conforme') return { marca: 'conforme' }
  if (item.tipo === 'simnao') return { valor: item.respostaBoa }
  if (item.tipo === 'numero')
    return { valor: Math.round(((item.min ?? 2) + (item.max ?? 8)) / 2) + sorteio.inteiro(0, 1) }
  if (item.tipo === 'escolha') return { valor: sorteio.um(item.opcoes.filter(({ boa }) => boa)).texto }
  return item.tipo === 'texto'
    ? { valor: sorteio.um(['Dia tranquilo.', 'Movimento acima do normal.', 'Três pessoas.']) }
    : {}
}

function respostaRuim(item: ItemDoChecklist, sorteio: Sorteio): RespostaDoItem {
  const obs = sorteio.um(NOTAS_DO_PROBLEMA)
  if (item.tipo === 'conforme') return { marca: 'nao-conforme', obs }
  if (item.tipo === 'simnao') return { valor: item.respostaBoa === 'sim' ? 'nao' : 'sim', obs }
  // Numbers, texts and photos have no branch of their own above. When no wrong option is found the
  // good answer is used, so an item picked to fail may still pass.
  const ruim = item.opcoes.find(({ boa }) => !boa)
  return ruim ? { valor: ruim.texto, obs } : respostaBoa(item, sorteio)
}

/** Dos dez em dez, um reprova, um fica abaixo da meta, dois têm um problema só; os outros, nenhum. */
function falhasDoDia(itens: readonly ItemDoChecklist[], sorteio: Sorteio): ReadonlySet<string> {
  // One draw out of 20 decides the day: 1 fails a critical item, 2 fails all the non-critical
  // ones, 3 to 5 fail a single non-critical one, and 6 to 20 fail nothing. A template with no
  // critical items that draws 1 falls through to the single failure.
  const sorte = sorteio.inteiro(1, 20)
  const dos = (critico: boolean) => itens.filter(item => item.critico === critico)
  if (sorte === 1 && dos(true).length) return new Set([sorteio.um(dos(true)).id])
  if (sorte === 2) return new Set(dos(false).map(({ id }) => id))
  if (sorte <= 5 && dos(false).length) return new Set([sorteio.um(dos(false)).id])
  return new Set()
}

const emSaoPaulo = (dia: Dia, hora: string, maisMinutos: number): string => {
  const [ano, mes, doMes] = dia.split('-').map(Number) as [number, number, number]
  const [h, min] = hora.split(':').map(Number) as [number, number]
  // The minutes are added to the instant, not to the clock text, so they carry over hours and
  // days: 09:30 plus 55 gives 10:25.
  return new Date(+instanteNoFuso(ano, mes, doMes, h, min) + maisMinutos * 60_000).toISOString()
}

export interface Lugar {
  posto: Posto
  cliente: Cliente | undefined
  quem: { uid: string; nome: string }
}

interface Feita {
  execucao: ExecucaoChecklist
  fotos: FotoDeExemplo[]
}

export function preencher(
  modelo: ModeloChecklist,
  { posto, cliente, quem }: Lugar,
  dia: Dia,
  hora: string,
  ambiente: string,
): Feita {
  const id = `${modelo.id}-${dia}`
  // One generator serves the whole run. Adding, removing or moving a draw below shifts the ones
  // that follow it and changes the sample data.
  const sorteio = criarSorteio(id)
  const lido = lerModelo(modelo)
  const falham = falhasDoDia(lido.itens, sorteio)
  const fotos: FotoDeExemplo[] = []
  const respostas = Object.fromEntries(
    lido.itens.map(item => {
      const resposta = falham.has(item.id) ? respostaRuim(item, sorteio) : respostaBoa(item, sorteio)
      // Photo items and failed answers go on to get a picture; the other answers leave here
      // without one.
      if (item.tipo !== 'foto' && resultadoDoItem(item, resposta) !== 'nao-conforme') return [item.id, resposta]
      // The same path goes into the answer and into the file list, so the picture cited by the run
      // is one that is delivered with it.
      const caminho = `orgs/${ambiente}/checklists/${id}/${item.id}-1.jpg`
      fotos.push({ caminho, bytes: fotoDeExemplo(caminho) })
      return [item.id, { ...resposta, fotos: [caminho] }]
    }),
  )
  const nota = notaDoPreenchimento(lido, respostas)
  // A routine set for 06:05 ends by 07:00 at the latest, just at its limit, while one at 09:30
  // with a 10:00 limit can end late, at up to 10:25. The start is then placed 4 to 18 minutes
  // before this moment.
  const em = emSaoPaulo(dia, hora, sorteio.inteiro(0, 55))
  const { pct, conformes, naoConformes, na, reprovado } = nota
  // The draw happens just for templates that require the QR code. If it was not read, the run
  // carries a reason instead; if it was, a further draw may leave out the check result.
  const leu = modelo.exigirQr && !sorteio.chance(0.2)
  return {
    fotos,
    execucao: {
      id,
      versao: 2,
      checklistId: modelo.id,
      checklistNome: modelo.nome,
      funcionarioUid: quem.uid,
      funcionarioNome: quem.nome,
      visivelA: [quem.uid, posto.id],
      data: dia,
      em,
      inicioEm: new Date(Date.parse(em) - sorteio.inteiro(4, 18) * 60_000).toISOString(),
      respostas: respostasDoChecklist(lido, respostas),
      observacoes: sorteio.chance(0.15) ? 'O cliente pediu para trocar o horário na próxima semana.' : '',
      geo: posto.geo ? { lat: posto.geo.lat, lng: posto.geo.lng } : null,
      status: statusDaExecucao(nota),
      postoId: posto.id,
      postoNome: posto.nome,
      clienteId: posto.clienteId,
      clienteNome: cliente?.nome ?? null,
      meta: lido.meta,
      nota: { pct, conformes, naoConformes, na, reprovado },
      assinatura: modelo.exigirAssinatura ? { nome: quem.nome, em } : null,
      qrLido: leu ? { texto: 'checklist-local:exemplo', em } : null,
      qrMotivo: modelo.exigirQr && !leu ? 'O QR está danificado ou apagado' : null,
      ...(leu && !sorteio.chance(0.1) && { qrConferencia: sorteio.chance(0.9) ? 'conferido' : 'nao-confere' }),
      ...(modelo.enviarAoCliente && { relatorio: { enviadoEm: em, paraMascarado: 'op***@cliente.example' } }),
    },
  }
}

const { uid: DONO, nome: NOME_DO_DONO } = QUEM_ENTRA.operacoes
const RESPONSAVEL = { responsavelUid: DONO, responsavelNome: NOME_DO_DONO }

/** A ação com mais um passo, do dia seguinte ao da abertura. */
function comPasso(
  acao: AcaoDoChecklist,
  mudanca: Partial<AcaoDoChecklist>,
  tipo: 'atribuida' | 'resolvida' | 'cancelada',
  texto: string,
): AcaoDoChecklist {
  // 26 hours after opening: a problem opened at 10:00 gives 12:00 on the next day, before
  // horaPassada is applied.
  const em = horaPassada(Date.parse(acao.abertaEm) + 26 * 3_600_000)
  // The history is written last, so mudanca cannot replace it, and it is a new array: the action
  // received stays unchanged.
  return { ...acao, ...mudanca, historico: [...acao.historico, { em, tipo, porNome: NOME_DO_DONO, texto }] }
}

export function acaoResolvida(acao: AcaoDoChecklist, fotos: string[] = []): AcaoDoChecklist {
  const texto = 'Trocado e testado.'
  // The same calculation as in comPasso, so the resolution and its history step share one moment.
  // Change both together.
  const em = horaPassada(Date.parse(acao.abertaEm) + 26 * 3_600_000)
  const resolucao = { texto, fotos, videos: [], porNome: NOME_DO_DONO, em }
  const prazo = somarDias(acao.data, 2)
  return comPasso(acao, { ...RESPONSAVEL, status: 'resolvida', resolvidaEm: em, prazo, resolucao }, 'resolvida', texto)
}

/** As antigas já se resolveram; das recentes há uma de cada: sem dono, no nome de alguém e atrasada. */
function andamento(
  acao: AcaoDoChecklist,
  ordem: number,
  hoje: Dia,
  guarda: Lugar['quem'],
  ambiente: string,
): AcaoDoChecklist {
  // Days are compared as text, which works because the year comes first. A problem exactly five
  // days old still counts as recent.
  if (acao.data < somarDias(hoje, -DIAS_POR_RESOLVER)) {
    // Positions 0, 9, 18 and so on are cancelled; the other old ones are resolved with one photo.
    if (ordem % 9 === 0) return comPasso(acao, { status: 'cancelada' }, 'cancelada', 'O item deixou de ser usado.')
    return acaoResolvida(acao, [`orgs/${ambiente}/checklists/${acao.execId}/acao-${acao.itemId}.jpg`])
  }
  // Among the recent ones, a position divisible by 3 stays without an owner, and so does anything
  // from today. Remainder 1 goes to DONO, remainder 2 to the guard with three days to go.
  if (ordem % 3 === 0 || acao.data === hoje) return acao
  // For remainder 1 the due date is the later of two dates, two days ago and the day after the
  // problem. A problem from four days ago was due two days ago; one from yesterday is due today.
  const atrasada = ordem % 3 === 1
  const dono = atrasada ? { uid: DONO, nome: NOME_DO_DONO } : guarda
  // Ninguém marca o prazo para antes do dia em que o problema apareceu.
  const prazo = atrasada ? [somarDias(hoje, -2), somarDias(acao.data, 1)].sort()[1]! : somarDias(hoje, 3)
  return comPasso(acao, { responsavelUid: dono.uid, responsavelNome: dono.nome, prazo }, 'atribuida', dono.nome)
}

/** O posto de quem entra como colaborador, e outros com gente trabalhando. */
function lugares(acervo: Acervo): { dele: Lugar; outros: Lugar[] } {
  const clientes = mapaPorId(acervo<Cliente>('clientes'))
  const postos = mapaPorId(acervo<Posto>('postos'))
  const ativas = acervo<Lotacao>('escalas').filter(({ status }) => status === 'Ativo')
  const lugarDe = (
    { postoId, funcionarioId, funcionarioNome = '' }: Lotacao,
    uid = `conta-${funcionarioId}`,
  ): Lugar => {
    // Each assignment must point to an existing post; a missing one breaks the next line.
    const posto = postos.get(postoId)!
    return { posto, cliente: clientes.get(posto.clienteId), quem: { uid, nome: funcionarioNome } }
  }
  const { uid, funcionarioId } = QUEM_ENTRA.colaborador
  // If the collaborator has no active assignment the first active one stands in, so at least one
  // must exist.
  const sua = ativas.find(lotacao => lotacao.funcionarioId === funcionarioId) ?? ativas[0]!
  // One assignment per post, the last one winning. The collaborator's post is then removed and six
  // others at most are kept, which matches positions 0 to 5 in the routines.
  const porPosto = new Map(ativas.map(lotacao => [lotacao.postoId, lotacao]))
  porPosto.delete(sua.postoId)
  return { dele: lugarDe(sua, uid), outros: [...porPosto.values()].slice(0, 6).map(lotacao => lugarDe(lotacao)) }
}

function modeloDe(
  { pronto, posto: _, hora: __, ...resto }: Rotina,
  i: number,
  { posto, cliente }: Lugar,
  hoje: Dia,
): ModeloChecklist {
  const base = MODELOS_PRONTOS.find(({ id }) => id === pronto)
  const onde = { postoId: posto.id, clienteId: posto.clienteId }
  // Later spreads win: the routine's own fields override the ready-made template. A routine
  // without pronto has no base, and its items come from the routine itself.
  const form = formularioDoModelo({ ...base, ...onde, ...resto, modeloProntoId: pronto ?? null })
  const dono = i % 2 ? QUEM_ENTRA.operacoes : QUEM_ENTRA.admin
  return {
    id: `checklist-${i + 1}`,
    ...registroDoModelo(form, { funcionarioNome: null, clienteNome: cliente?.nome ?? null, postoNome: posto.nome }),
    status: resto.status ?? 'Ativo',
    criadoPorUid: dono.uid,
    criadoPorNome: dono.nome,
    criadoEm: emSaoPaulo(somarDias(hoje, -DIAS), '00:00', 0),
  }
}

function gerar(hoje: Dia, acervo: Acervo, ambiente: string): DocumentoDeExemplo[] {
  const { dele, outros } = lugares(acervo)
  const documentos: DocumentoDeExemplo[] = []
  const acoes: AcaoDoChecklist[] = []
  // Kept apart so that today's actions are numbered last. How many there are depends on the time
  // of day, and mixed in they would shift the positions that decide what andamento does with the
  // older ones.
  const deHoje: AcaoDoChecklist[] = []
  const agora = new Date().toISOString()
  for (const [i, rotina] of ROTINAS.entries()) {
    const lugar = rotina.posto === 'dele' ? dele : (outros[rotina.posto] ?? dele)
    const modelo = modeloDe(rotina, i, lugar, hoje)
    documentos.push(documento('checklists', modelo))
    for (let atras = DIAS; atras >= 0; atras--) {
      const dia = somarDias(hoje, -atras)
      // No weekdays means due daily. The draw for a missed day has its own seed, so it does not
      // disturb the answers, and it is never made for today.
      const previsto = !modelo.diasSemana?.length || modelo.diasSemana.includes(diaDaSemana(dia))
      // Às vezes ninguém fez.
      if (!previsto || (atras && criarSorteio(`${modelo.id}${dia}falta`).chance(0.05))) continue
      const { execucao, fotos } = preencher(modelo, lugar, dia, rotina.hora, ambiente)
      // Both are UTC texts in the same format, so comparing them as text follows time. Today's
      // runs whose hour has not come yet are left out.
      if (execucao.em > agora) continue
      documentos.push({ ...documento('checklists_execucoes', execucao), arquivo: fotos })
      const lista = atras ? acoes : deHoje
      lista.push(...acoesDaExecucao(execucao, { em: execucao.em, porNome: execucao.funcionarioNome }))
      if (!execucao.assinatura) continue
      const { id, postoId, clienteId, visivelA } = execucao
      // Takes the id of its run, along with the same post, client and visibility.
      const assinatura: AssinaturaDoChecklist = { id, dataUrl: RUBRICA, postoId, clienteId, visivelA }
      documentos.push(documento('checklists_assinaturas', assinatura))
    }
  }
  for (const [i, aberta] of [...acoes, ...deHoje].entries()) {
    const acao = andamento(aberta, i, hoje, dele.quem, ambiente)
    // Resolved actions cite photos, so their images are created here under the same paths; other
    // actions carry no files.
    const fotos = acao.resolucao?.fotos ?? []
    documentos.push({
      ...documento('checklists_acoes', acao),
      arquivo: fotos.map(caminho => ({ caminho, bytes: fotoDeExemplo(caminho) })),
    })
  }
  return documentos
}

/**
 * The registry and the assignments must be generated first, because lugares reads clients, posts
 * and active assignments from them.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas'], gerar }
