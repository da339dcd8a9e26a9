/*
 * Merges several records of the same person into one. It first loads the whole group and gathers
 * the reasons that forbid the merge; a rehearsal, or any reason found, ends there with nothing
 * written. Otherwise attendances, nights, team models, history and face are re-pointed to the
 * record that stays, the others are emptied of their keys and marked as merged, and the kept
 * record is written last with what it gained. Everything runs in the caller's transaction, and the
 * helpers share one `Grupo` that says who stays and who leaves.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { reservarChaves } from '@/data/servidor/reservarChaves'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'
import type { Ator } from '@/sessao/permissoes/ator'
import { trocaPix, veValores } from '@/sessao/permissoes/direitos'
import { porqueNaoSeAnula } from '../../corrigir/correcoes'
import { mudarReservas } from '../../escalar/lugarNaEquipe'
import { equipeNasVagas } from '../../noite/contasDaNoite'
import { fimPrevistoDoEvento, horaDaApresentacao, janelaDoCheckin } from '../../noite/horasDaNoite'
import { valor } from '../../noite/valores'
import { estaEncerrado } from '../../porta/noitesDaPorta'
import { trocarDiariasNasRemessas } from '../../remessas/servidor/remessaNaMesa'
import type { Evento } from '../../tipos'
import { idDaPresenca, type PresencaDeEvento } from '../../tiposDaNoite'
import { CAMPOS_DO_PIX, temChave } from '../pixDoPrestador'
import { oQueCompletaAFicha, oQueCompletaOsDadosFiscais } from './oQueCompletaAFicha'

/** Depois do fim previsto, até quando se espera pelo que um tablet ainda tenha. */
const ESPERA_DO_TABLET_MS = 24 * 3_600_000

export interface PedidoDeJuncao {
  manterId: string
  sairIds: string[]
  /** De quem ficam o rosto e a chave PIX; de outra do grupo, se esta não os tem. */
  rostoDe: string
  pixDe: string
  /** Só conta o que o grupo tem. */
  ensaio: boolean
}

export interface RespostaDaJuncao {
  ok: boolean
  motivos: string[]
  /** Quem não pode ver valores não recebe a soma das diárias. */
  antes: { presencas: number; diariasCentavos: number | null }
}

interface Grupo {
  fica: Prestador
  todos: ReadonlySet<string>
  sair: ReadonlySet<string>
}

/** A chave que se trocou há pouco confere-se antes de pagar, também noutra ficha. */
const TROCAS_DA_CHAVE = ['pixAlteradoPeloLink', 'pixTrocadoNaFicha'] as const

/** O que se sabe de uma pessoa pelo id dela, e que não tem outro lugar onde mudar. */
const HISTORIA = ['prestadores_historico', 'eventos_tentativas', 'eventos_fotos'] as const

/** Uma linha por pessoa: das que o grupo tem na lista, a que serve, ou a primeira. */
function umaDoGrupo<P extends { prestadorId: string }>(
  lista: readonly P[],
  { fica, todos }: Grupo,
  serve: (linha: P) => boolean = () => true,
): P[] {
  // With `fica` A and B leaving, the list [A, X, B] where only B passes `serve` becomes [X, B's
  // line under A's id]. People outside the group keep their lines and their order.
  const deles = lista.filter(p => todos.has(p.prestadorId))
  const vale = deles.find(serve) ?? deles[0]
  return lista.flatMap(linha => {
    if (!todos.has(linha.prestadorId)) return [linha]
    // Compared by reference, so exactly one line of the group survives. The name is rewritten only
    // in lists whose lines have one.
    return linha === vale ? [{ ...linha, prestadorId: fica.id, ...('nome' in linha && { nome: fica.nome }) }] : []
  })
}

async function passarNoites(t: Transacao, raiz: string, grupo: Grupo): Promise<void> {
  const { fica, todos, sair } = grupo
  // Attendance ids are derived from event and person, so an event listing them refers to someone
  // leaving even when no line carries that person's id.
  const presencasDeQuemSai = ({ id }: Evento) => new Set([...sair].map(saiu => idDaPresenca(id, saiu)))
  const falaDeQuemSai = (evento: Evento) => {
    const { escalados = [], disponiveis = [], vagas = [], saidasJustificadasNoEncerramento = [] } = evento
    const dela = presencasDeQuemSai(evento)
    return (
      [...escalados, ...disponiveis, ...vagas.flatMap(v => v.reservadaPara ?? [])].some(p => sair.has(p.prestadorId)) ||
      escalados.some(e => sair.has(e.substituiuPrestadorId ?? '')) ||
      saidasJustificadasNoEncerramento.some(id => dela.has(id))
    )
  }
  // No date filter: past nights are re-pointed too, not just those to come.
  const eventos = await t.buscar(`${raiz}/eventos`)
  for (const evento of eventos.filter(falaDeQuemSai)) {
    const escalados = evento.escalados ?? []
    // Reativada a noite, são estas as saídas que se desfazem.
    const { saidasJustificadasNoEncerramento: saidas } = evento
    const [dela, daQueFica] = [presencasDeQuemSai(evento), idDaPresenca(evento.id, fica.id)]
    // A line still counts as going when it was neither refused nor replaced. Such a line is
    // preferred, so a refusal in one record does not hide a confirmation in another.
    const vai = (e: Evento['escalados'][number]) => e.confirmacao !== 'recusado' && !e.substituidoPorNome
    const deles = escalados.filter(e => todos.has(e.prestadorId))
    // Taken from the lines as they were before the rewrite, because the values record still uses
    // the old ids. If A refused and B is going, `vale` is B, and B's agreed amount is the one that
    // ends up under A.
    const vale = (deles.find(vai) ?? deles[0])?.prestadorId
    t.atualizar(`${raiz}/eventos/${evento.id}`, {
      escalados: umaDoGrupo(escalados, grupo, vai).map(e =>
        sair.has(e.substituiuPrestadorId ?? '') ? { ...e, substituiuPrestadorId: fica.id } : e,
      ),
      disponiveis: umaDoGrupo(evento.disponiveis ?? [], grupo, d => !d.descartado),
      vagas: mudarReservas(evento.vagas ?? [], reservas => umaDoGrupo(reservas, grupo)),
      ...(saidas && { saidasJustificadasNoEncerramento: saidas.map(id => (dela.has(id) ? daQueFica : id)) }),
    })
    // The amounts live in a record of their own, which may not exist for a given night.
    const valores = await t.ler(`${raiz}/eventos_valores/${evento.id}`)
    // A diária combinada é a da linha que ficou.
    if (valores)
      t.atualizar(`${raiz}/eventos_valores/${evento.id}`, {
        escalados: umaDoGrupo(valores.escalados, grupo, v => v.prestadorId === vale),
      })
  }
}

/** As vagas que um modelo reserva: dele nascem as noites que ainda não existem. */
async function passarModelos(t: Transacao, raiz: string, grupo: Grupo): Promise<void> {
  // Only models that reserve a place for someone leaving are written.
  for (const { id, vagas } of await t.buscar(`${raiz}/eventos_modelos`))
    if (vagas.some(v => v.reservadaPara?.some(r => grupo.sair.has(r.prestadorId))))
      t.atualizar(`${raiz}/eventos_modelos/${id}`, {
        vagas: mudarReservas(vagas, reservas => umaDoGrupo(reservas, grupo)),
      })
}

/** Fica um rosto só, e responde de quem ele era. */
async function passarRosto(t: Transacao, raiz: string, { fica, todos }: Grupo, rostoDe: string) {
  const rostos = await t.buscar(`${raiz}/biometria_eventos`, {
    filtros: [['funcionarioId', 'in', [...todos]]],
  })
  // Faces that are already inactive are left untouched, under the id they had.
  const ativos = rostos.filter(r => r.ativo)
  // The chosen person comes first, then the kept record, then those leaving in the order received.
  // If nobody has an active face the answer is undefined, and the kept record ends with
  // `temBiometria` false.
  const dono = [rostoDe, ...todos].find(id => ativos.some(r => r.funcionarioId === id))
  for (const rosto of ativos)
    t.atualizar(
      `${raiz}/biometria_eventos/${rosto.id}`,
      rosto.funcionarioId === dono
        ? { funcionarioId: fica.id, nome: fica.nome }
        : { ativo: false, substituidoEm: agoraEmISO(), substituidoMotivo: 'ficha juntada a outra' },
    )
  return dono
}

async function passarHistoria(t: Transacao, raiz: string, { fica, sair }: Grupo): Promise<void> {
  const delas = [['prestadorId', 'in', [...sair]]] as [string, 'in', string[]][]
  for (const colecao of HISTORIA)
    for (const { id } of await t.buscar(`${raiz}/${colecao}`, { filtros: delas }))
      t.atualizar(`${raiz}/${colecao}/${id}`, { prestadorId: fica.id })
  // Records merged earlier into one that now leaves are pointed straight at the final one: if C
  // was merged into B and B goes into A, C now says A. `excluirPrestador` looks only one level
  // deep, so a chain would leave C behind.
  for (const { id } of await t.buscar(`${raiz}/prestadores`, { filtros: [['juntadaEm', 'in', [...sair]]] }))
    t.atualizar(`${raiz}/prestadores/${id}`, { juntadaEm: fica.id })
  const fiscais = await t.buscar(`${raiz}/prestadores_fiscal`, {
    filtros: [[CAMPO_ID, 'in', [fica.id, ...sair]]],
  })
  // The kept record's own tax data is the base; only when it has none does the first found in the
  // group serve.
  const base = fiscais.find(({ id }) => id === fica.id) ?? fiscais[0]
  if (!base) return
  // `id` is dropped because it belongs to the source record, which may be another person's; the
  // write below goes under the kept id.
  const { id: _, ...guardados } = { ...base, ...oQueCompletaOsDadosFiscais(base, fiscais) }
  t.gravar(`${raiz}/prestadores_fiscal/${fica.id}`, { ...guardados, prestadorId: fica.id })
}

/** Com duas chaves no grupo, juntar escolhe para onde vai o dinheiro de alguém: é uma troca como as outras. */
function trocaDeChave(ator: Ator, grupo: readonly Prestador[]): boolean {
  // Keys are compared after `normalizarChaveDaRemessa`, so two spellings it makes equal count as
  // one key and need no extra permission.
  const chaves = new Set(grupo.filter(temChave).map(p => normalizarChaveDaRemessa(p.pixChave, p.pixTipo)))
  if (chaves.size > 1 && !trocaPix(ator))
    throw new ErroDaNuvem(
      'permission-denied',
      'Estas fichas têm chaves PIX diferentes, e o seu acesso não permite trocar a chave PIX.',
    )
  return chaves.size > 1
}

function porQueNaoSeJuntam(
  presencas: readonly PresencaDeEvento[],
  fichas: readonly Prestador[],
  sair: ReadonlySet<string>,
): string[] {
  const porNoite = new Map<string, number>()
  // Counted per night across the whole group. Attendance ids come from event and person, so two on
  // one night would end under the same id and one would overwrite the other. A count of 1 can
  // move; 2 or more blocks the merge.
  for (const { eventoId } of presencas) porNoite.set(eventoId, (porNoite.get(eventoId) ?? 0) + 1)
  const deQuemSai = presencas.filter(p => sair.has(p.prestadorId))
  return [
    ...deQuemSai
      .filter(p => (porNoite.get(p.eventoId) ?? 0) > 1)
      .map(p => {
        const daNoite = presencas.filter(({ eventoId }) => eventoId === p.eventoId)
        // When none of that night's attendances can be annulled, asking for one to be annulled
        // would lead nowhere, so the advice is to leave the spare record inactive.
        const saida = daNoite.every(porqueNaoSeAnula)
          ? 'Não se juntam: deixe inativa a que sobra, que o histórico dela fica.'
          : 'Anule antes, no cartão do evento, a que sobra.'
        return `As duas fichas têm presença em ${p.localNome}, na noite de ${diaBr(p.data)}. ${saida}`
      }),
    ...(deQuemSai.some(p => p.pagamento === 'em_remessa')
      ? ['Há diárias destas fichas numa remessa do banco: espere o retorno dela.']
      : []),
    ...(fichas.some(p => sair.has(p.id) && p.alteracaoPendente)
      ? ['Uma ficha que sai tem um pedido de troca de PIX ou telefone: decida-o antes.']
      : []),
  ]
}

/** Um tablet sem rede ainda pode ter a entrada ou a saída de uma delas, com o id que ela tinha. */
async function naNoiteDeAgora(
  t: Transacao,
  raiz: string,
  fichas: readonly Prestador[],
  presencas: readonly PresencaDeEvento[],
): Promise<string[]> {
  const dia = hoje()
  const agora = Date.now()
  // A narrow range of days keeps the read small: with today on the 10th, it covers the 7th to the
  // 11th.
  const eventos = await t.buscar(`${raiz}/eventos`, {
    filtros: [
      ['data', '>=', somarDias(dia, -3)],
      ['data', '<=', somarDias(dia, 1)],
    ],
  })
  // An event from tomorrow counts only if it has a presentation time. The wait runs 24 hours past
  // the expected end, so an end at 04:00 blocks until 04:00 the next day unless the event is
  // closed sooner. With no expected end the sum starts at 0, long past, and the event does not
  // block.
  const emCurso = eventos.filter(
    evento =>
      evento.status !== 'Cancelado' &&
      !estaEncerrado(evento) &&
      (evento.data <= dia || !!horaDaApresentacao(evento)) &&
      janelaDoCheckin(evento, agora, dia).aberta &&
      agora < (fimPrevistoDoEvento(evento) ?? 0) + ESPERA_DO_TABLET_MS,
  )
  return emCurso.flatMap(evento => {
    // Someone may have an attendance without being in the team, so both are searched. The kept
    // record is checked like the others.
    const nela = [...equipeNasVagas(evento), ...presencas.filter(({ eventoId }) => eventoId === evento.id)]
    return fichas
      .filter(({ id }) => nela.some(({ prestadorId }) => prestadorId === id))
      .map(
        ({ nome }) =>
          `${nome} está na equipe de ${evento.localNome}, que ainda não foi encerrado. Junte as fichas depois.`,
      )
  })
}

/** Cada presença tem o id de quem a fez: a nova nasce com o da ficha que fica, e a remessa passa a apontar para ela. */
async function passarPresencas(
  t: Transacao,
  ambiente: string,
  fica: Prestador,
  cpf: string | undefined,
  presencas: readonly PresencaDeEvento[],
): Promise<void> {
  // Also guards the `[0]!` below, which needs at least one date.
  if (!presencas.length) return
  // Receives each old id with its new one, plus the earliest date among the attendances being
  // moved.
  await trocarDiariasNasRemessas(
    t,
    ambiente,
    new Map(presencas.map(({ id, eventoId }) => [id, idDaPresenca(eventoId, fica.id)])),
    presencas.map(({ data }) => data).sort()[0]!,
  )
  const colecao = `orgs/${ambiente}/eventos_presencas` as const
  for (const { id, ...dados } of presencas) {
    // The CPF of the merged record wins, then the one already on the attendance, then an empty
    // text.
    const nova = { ...dados, prestadorId: fica.id, prestadorNome: fica.nome, cpf: cpf || dados.cpf || '' }
    // The id contains the person, so it cannot be edited: the old attendance is deleted and
    // written again under the new id. `porQueNaoSeJuntam` has already ensured that no other of the
    // group sits there.
    t.apagar(`${colecao}/${id}`)
    t.gravar(`${colecao}/${idDaPresenca(dados.eventoId, fica.id)}`, nova)
  }
}

async function largarFicha(t: Transacao, ator: Ator, saiu: Prestador, ficaId: string): Promise<void> {
  // O CPF fica com a outra: duas fichas com ele não poderiam ser salvas.
  const juntada = {
    status: 'Inativo',
    juntadaEm: ficaId,
    juntadaPor: ator.nome,
    juntadaQuando: agoraEmISO(),
    cpf: '',
    temBiometria: false,
  } satisfies PartesDe<'prestadores'>
  // Given the record as it was read, with its CPF still in it; `juntada` has that field already
  // blank.
  await soltarChaves(t, ator.orgId, 'prestadores', saiu)
  t.atualizar(`orgs/${ator.orgId}/prestadores/${saiu.id}`, juntada)
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'prestadores',
    docId: saiu.id,
    antes: { ...saiu },
    depois: { ...saiu, ...juntada },
  })
}

/** Presenças, escalas, rosto, chave e história passam para a ficha que fica; as outras continuam guardadas, marcadas como juntadas. */
export async function juntarPrestadores(t: Transacao, ator: Ator, pedido: PedidoDeJuncao): Promise<RespostaDaJuncao> {
  const { manterId, sairIds, rostoDe, pixDe, ensaio } = pedido
  const raiz = `orgs/${ator.orgId}`
  const todos = new Set([manterId, ...sairIds])
  const sair = new Set(sairIds)
  const fichas = new Map(
    (await t.buscar(`${raiz}/prestadores`, { filtros: [[CAMPO_ID, 'in', [...todos]]] })).map(p => [p.id, p]),
  )
  const fica = fichas.get(manterId)
  // The kept record must not also be among those leaving, or it would be marked as merged into
  // itself.
  if (!fica || sair.has(manterId) || sairIds.some(id => !fichas.has(id)))
    throw recusa('Uma destas fichas não existe mais.')
  const doGrupo = [...todos].map(id => fichas.get(id)!)
  if (doGrupo.some(p => p.juntadaEm)) throw recusa('Uma destas fichas já foi juntada a outra.')
  // Runs before the rehearsal returns, so someone without the right to change keys is refused even
  // when only rehearsing.
  const trocaAChave = trocaDeChave(ator, doGrupo)

  const presencas = await t.buscar(`${raiz}/eventos_presencas`, {
    filtros: [['prestadorId', 'in', [...todos]]],
  })
  const antes = {
    presencas: presencas.length,
    diariasCentavos: veValores(ator) ? presencas.reduce((soma, p) => soma + valor(p.diariaCentavos), 0) : null,
  }
  const motivos = [
    ...porQueNaoSeJuntam(presencas, doGrupo, sair),
    ...(await naNoiteDeAgora(t, raiz, doGrupo, presencas)),
  ]
  // Everything up to here only reads. The set removes repeated sentences: two leaving records with
  // attendance on the same night produce the same text twice.
  if (ensaio || motivos.length) return { ok: !motivos.length, motivos: [...new Set(motivos)], antes }

  const grupo = { fica, todos, sair }
  const completa = oQueCompletaAFicha(
    fica,
    doGrupo.filter(p => sair.has(p.id)),
  )
  const cpf = completa.cpf ?? fica.cpf
  const deQuemSai = presencas.filter(p => sair.has(p.prestadorId))
  await passarPresencas(t, ator.orgId, fica, cpf, deQuemSai)
  await passarNoites(t, raiz, grupo)
  await passarModelos(t, raiz, grupo)
  await passarHistoria(t, raiz, grupo)
  const donoDoRosto = fichas.get((await passarRosto(t, raiz, grupo, rostoDe)) ?? '')
  // If `pixDe` has no key, the first of the group with one serves, the kept record before the
  // others.
  const donoDaChave = [fichas.get(pixDe), ...doGrupo].find(temChave)

  // Every PIX field is listed, blank when the owner lacks it, so nothing of the kept record's
  // former key stays mixed with the new one. The change marks go along only if they exist.
  const pix = Object.fromEntries([
    ...CAMPOS_DO_PIX.map(campo => [campo, donoDaChave?.[campo] ?? '']),
    ...TROCAS_DA_CHAVE.flatMap(troca => (donoDaChave?.[troca] ? [[troca, donoDaChave[troca]]] : [])),
  ])
  // Later spreads win: the chosen key overrides `completa`, and a fresh `pixTrocadoNaFicha`
  // overrides the one copied with the key.
  const ficha = {
    ...completa,
    ...(donoDaChave && donoDaChave !== fica && { ...pix, pixTipo: donoDaChave.pixTipo ?? 'cpf' }),
    // Quem paga pergunta antes, ainda que a chave só seja nova para as diárias das outras.
    ...(trocaAChave && { pixTrocadoNaFicha: { em: agoraEmISO(), por: ator.nome } }),
    temBiometria: !!donoDoRosto,
    ...(donoDoRosto?.fotoUrl && { fotoUrl: donoDoRosto.fotoUrl }),
    // Para a ficha que fica, é um rosto novo.
    ...(donoDoRosto && donoDoRosto !== fica && { biometriaAtualizadaEm: agoraEmISO() }),
  } satisfies PartesDe<'prestadores'>
  // Those leaving release their keys before the kept record reserves the CPF, which may have come
  // from one of them; `sai` names them to the reservation.
  for (const id of sairIds) await largarFicha(t, ator, fichas.get(id)!, manterId)
  await reservarChaves(t, ator.orgId, { colecao: 'prestadores', id: manterId, dados: { cpf }, sai: sair })
  t.atualizar(`${raiz}/prestadores/${manterId}`, ficha)
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'prestadores',
    docId: manterId,
    antes: { ...fica },
    depois: { ...fica, ...ficha },
  })
  return { ok: true, motivos: [], antes }
}
