/*
 * Gives example punches what a device would have attached: its id and name, a running number, a
 * hash, a position and a seal. There are two ways in, and both build these fields through
 * provaDoAparelho. comAsProvas reworks a whole set of documents, numbers from 1 and turns one
 * shift into a cover; comAsProvasDosAparelhos prepares punches added later and continues from the
 * last number its caller supplies. In both, the post decides the device, so a punch must have its
 * final post before it is numbered.
 */
import { createHash } from 'node:crypto'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { idDoTurno } from '@/escalas/agenda/turno'
import { idDoCelular } from '@/escalas/batidas/tiposDeBatida'
import { agruparTurnos } from '@/escalas/batidas/turnosDeBatidas'
import { horarioDaJornada } from '@/escalas/conferir/periodosDeTrabalho'
import type { CercaDoPosto, Lotacao, Posto } from '@/escalas/tipos'
import type { CoberturaDaBatida, DispositivoPareado, Ponto } from '../../tipos'
import { NOME_DO_CELULAR } from '../celular/nomeDoCelular'
import { encurtarHash, textoDoHash } from '../hashDaBatida'
import { turnoDaCobertura } from '../relogio/turnoDaCobertura'
import { camposDoSelo, seloDoGps } from '../seloDoGps'

const METROS_POR_GRAU = 111_195

/**
 * Returns null for about 2% of the punches, as if no position had been obtained. A chance of 1
 * skips that draw, so the punch that has to be far away does get a position.
 */
function posicaoDeExemplo(sorteio: Sorteio, { lat, lng, raioM }: CercaDoPosto, chanceDeEstarLonge: number) {
  if (chanceDeEstarLonge < 1 && sorteio.chance(0.02)) return null
  // Far means beyond the fence: with a radius of 100 m and a draw of 150, the point lies 250 m
  // from the centre.
  const metros = sorteio.chance(chanceDeEstarLonge) ? raioM + sorteio.inteiro(150, 2_500) : sorteio.inteiro(2, 45)
  const precisaoM = sorteio.chance(0.04) ? sorteio.inteiro(55, 140) : sorteio.inteiro(5, 30)
  // The point is moved along the latitude alone, where a degree has nearly the same length
  // everywhere: 250 m adds about 0.002248. Moving the longitude would need a correction for the
  // latitude.
  return { lat: Number((lat + metros / METROS_POR_GRAU).toFixed(6)), lng, precisaoM }
}

/** O último turno inteiro de alguém de outro posto passa a ser uma cobertura no posto do relógio. */
function coberturaDeExemplo(batidas: readonly Ponto[], { postoId }: DispositivoPareado, hoje: Dia, acervo: Acervo) {
  // Needs punches in ascending date order to find the latest. With hoje at 2026-11-30 the date
  // must sort before 2026-11-29, which leaves out yesterday and today.
  const deFora = batidas.findLast(b => b.postoId !== postoId && b.tipo === 'Saída' && b.data < somarDias(hoje, -1))
  const dela = batidas.filter(({ funcionarioId }) => funcionarioId === deFora?.funcionarioId)
  // Matches by object identity, so marks must hold the very objects of batidas, not copies.
  const turno = agruparTurnos(dela).find(({ marks }) => marks.includes(deFora!))
  if (!deFora || !turno || !postoId) return []
  const pessoa = acervo<Funcionario>('funcionarios').find(({ id }) => id === deFora.funcionarioId)!
  const lotacao = acervo<Lotacao>('escalas').find(({ funcionarioId }) => funcionarioId === pessoa.id)!
  const { dia, marks } = turno
  const cobertura: CoberturaDaBatida = { origem: 'relogio', postoId, dia, noLugarDeId: null, noLugarDeNome: null }
  // Changes the caller's punches in place; this is how the new post reaches the numbering and the
  // hash later on.
  for (const batida of marks) batida.postoId = postoId
  // The cover is marked on the first punch of the shift; the others just change post.
  Object.assign(marks[0]!, { cobertura, foraDaEscala: true })
  // The hours come from the person's own lotação and replace any that turnoDaCobertura gives.
  const campos = { ...turnoDaCobertura({ cobertura, pessoa }), horario: horarioDaJornada(lotacao) }
  return [documento('turnos', { id: idDoTurno(postoId, dia, pessoa.id), ...campos })]
}

interface OndeBateu {
  posto: Posto
  /** O que fica no posto; sem ele, bate-se pelo celular. */
  relogio: DispositivoPareado | undefined
  clienteNome: string | null
  /**
   * Kept apart from posto.geo: the position is drawn around the post, while the seal is judged
   * against this fence, which may be null.
   */
  cerca: Posto['geo']
  chanceDeEstarLonge: number
  /** Bate onde estiver. */
  livre: boolean
}

/**
 * Without a clock the id comes from the client, so all clockless posts of one client share a
 * single numbering.
 */
const aparelhoDo = ({ posto, relogio }: Pick<OndeBateu, 'posto' | 'relogio'>): string =>
  relogio?.id ?? idDoCelular(`exemplo-${posto.clienteId}`)

/** O que o aparelho daria à batida: o nome dele, o número, o hash, o local e o selo. */
function provaDoAparelho(sorteio: Sorteio, batida: Ponto, nsr: number, onde: OndeBateu): Partial<Ponto> {
  const { posto, relogio, clienteNome, cerca, chanceDeEstarLonge, livre } = onde
  const geo = posto.geo ? posicaoDeExemplo(sorteio, posto.geo, chanceDeEstarLonge) : null
  // The new nsr must be in the text before hashing. The result has to equal what hashDaBatida
  // gives for the finished punch, hence the shared textoDoHash and encurtarHash.
  const resumo = createHash('sha256').update(textoDoHash({ ...batida, nsr }))
  // These fields are spread over the punch, so metodo stays as it was unless the 2% draw for
  // phones turns it into 'gps'. Such a punch gets no confianca; the others get one around 0.58 to
  // 0.82.
  return {
    dispositivoId: aparelhoDo(onde),
    dispositivoNome: relogio?.nome ?? NOME_DO_CELULAR,
    nsr,
    hash: encurtarHash(resumo.digest('hex')),
    ...camposDoSelo(geo, seloDoGps(geo, cerca, livre)),
    ...(relogio && { liveness: true, clienteId: posto.clienteId, clienteNome }),
    ...(!relogio && sorteio.chance(0.02) ? { metodo: 'gps' } : { confianca: sorteio.inteiro(58, 82) / 100 }),
  }
}

/**
 * A Map keeps the last value set for a key, so reversing the list makes the first clock win when
 * two share a post.
 */
const relogiosPorPosto = (relogios: readonly DispositivoPareado[]) =>
  new Map(relogios.toReversed().map(relogio => [relogio.postoId, relogio]))

/** As batidas que se juntam depois às de exemplo; cada aparelho continua a sua numeração. */
export async function comAsProvasDosAparelhos(
  batidas: readonly Ponto[],
  acervo: Acervo,
  ultimoNsrDe: (dispositivoId: string) => Promise<number>,
): Promise<Ponto[]> {
  const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const postos = mapaPorId(acervo<Posto>('postos'))
  const clientes = mapaPorId(acervo<Cliente>('clientes'))
  const relogioDe = relogiosPorPosto(acervo<DispositivoPareado>('dispositivos'))
  const livres = new Set(acervo<Lotacao>('escalas').flatMap(l => (l.pontoLivre ? l.funcionarioId : [])))
  const ultimoNsr = new Map<string, number>()
  const prontas: Ponto[] = []
  for (const batida of batidas) {
    const posto = postos.get(batida.postoId!)
    // A punch whose post is not in the acervo is dropped before it takes a number, so the result
    // can be shorter than the input.
    if (!posto) continue
    const relogio = relogioDe.get(posto.id)
    const livre = !relogio && livres.has(batida.funcionarioId)
    const aparelho = aparelhoDo({ posto, relogio })
    // The caller is asked for the last number once per device. If it answers 40, the punches
    // become 41, 42 and so on from the Map.
    const nsr = (ultimoNsr.get(aparelho) ?? (await ultimoNsrDe(aparelho))) + 1
    ultimoNsr.set(aparelho, nsr)
    const onde = {
      posto,
      relogio,
      clienteNome: clientes.get(posto.clienteId)?.nome ?? null,
      cerca: posto.geo,
      chanceDeEstarLonge: chanceDeEstarLonge(relogio, livre),
      livre,
    }
    const funcionarioNome = pessoas.get(batida.funcionarioId)!.nome
    // Each punch has a generator named after its id, so its draws do not depend on which other
    // punches come in the batch.
    prontas.push({
      ...batida,
      funcionarioNome,
      ...provaDoAparelho(criarSorteio(`prova ${batida.id}`), batida, nsr, onde),
    })
  }
  return prontas
}

/**
 * A clock stays in place, so its punches are not drawn far away. A person free to punch anywhere
 * is far in 40% of cases, other phone users in 1.5%.
 */
const chanceDeEstarLonge = (relogio: DispositivoPareado | undefined, livre: boolean): number =>
  relogio ? 0 : livre ? 0.4 : 0.015

/** Dá às batidas de exemplo o que um relógio ou um celular lhes daria, e junta-lhes uma cobertura. */
export function comAsProvas(
  documentos: readonly DocumentoDeExemplo[],
  relogios: readonly DispositivoPareado[],
  hoje: Dia,
  acervo: Acervo,
): DocumentoDeExemplo[] {
  const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const postos = mapaPorId(acervo<Posto>('postos'))
  const clientes = mapaPorId(acervo<Cliente>('clientes'))
  const relogioDe = relogiosPorPosto(relogios)
  const ehDeRosto = ({ colecao, dados }: DocumentoDeExemplo) => colecao === 'pontos' && dados.metodo === 'facial'
  // The punches are copied, so the changes made for the cover do not touch documentos. Ascending
  // dates are needed by both findLast searches and make each device's numbers follow the days.
  const batidas = documentos
    .filter(ehDeRosto)
    .map(({ id, dados }) => ({ ...dados, id }) as Ponto)
    .sort((a, b) => (a.data < b.data ? -1 : 1))
  // Must run before the numbering, because it moves punches to another post and so to another
  // device. It needs at least one clock in the list.
  const coberturas = coberturaDeExemplo(batidas, relogios[0]!, hoje, acervo)

  // At least one active lotação must be at a post without a clock: the first supplies the person
  // who punches anywhere, the last the post whose fence is missing on older punches.
  const semRelogio = acervo<Lotacao>('escalas').filter(l => l.status === 'Ativo' && !relogioDe.has(l.postoId))
  const volante = semRelogio[0]!
  const postoSemCerca = semRelogio.at(-1)!.postoId
  const aUltimaDeCelular = batidas.findLast(({ postoId }) => !relogioDe.has(postoId!) && postos.get(postoId!)?.geo)
  const sorteio = criarSorteio('provas das batidas')
  const ultimoNsr = new Map<string, number>()
  const primeiroDia = batidas[0]?.data.slice(0, 10) ?? ''

  function provar(batida: Ponto): Partial<Ponto> {
    // Everything on the oldest day counts as imported. Returning here and on the next line happens
    // before a number is taken, so these punches leave no gap in a device's sequence.
    if (batida.data.startsWith(primeiroDia)) return { metodo: 'importado' }
    // The cover is exempt, since a manual punch gets no nsr and no hash.
    if (!batida.cobertura && sorteio.chance(0.003)) return { metodo: 'manual', lancadoPor: 'Departamento pessoal' }
    const posto = postos.get(batida.postoId!)!
    const relogio = relogioDe.get(posto.id)
    const livre = !relogio && batida.funcionarioId === volante.funcionarioId
    const nsr = (ultimoNsr.get(aparelhoDo({ posto, relogio })) ?? 0) + 1
    ultimoNsr.set(aparelhoDo({ posto, relogio }), nsr)
    return provaDoAparelho(sorteio, batida, nsr, {
      posto,
      relogio,
      clienteNome: clientes.get(posto.clienteId)?.nome ?? null,
      // A cerca deste posto foi desenhada há poucos dias.
      cerca: posto.id === postoSemCerca && batida.data < somarDias(hoje, -3) ? null : posto.geo,
      // A última do dia é sempre de longe: quem abre o painel vê uma, seja que hora for.
      chanceDeEstarLonge: !relogio && batida === aUltimaDeCelular ? 1 : chanceDeEstarLonge(relogio, livre),
      livre,
    })
  }

  // Other documents pass through unchanged. The last one repeats the id of an existing lotação
  // with pontoLivre alone, so whoever stores these must merge by id rather than replace.
  return [
    ...documentos.filter(cada => !ehDeRosto(cada)),
    ...batidas.map(batida =>
      documento('pontos', { ...batida, funcionarioNome: pessoas.get(batida.funcionarioId)!.nome, ...provar(batida) }),
    ),
    ...coberturas,
    documento('escalas', { id: volante.id, pontoLivre: true }),
  ]
}
