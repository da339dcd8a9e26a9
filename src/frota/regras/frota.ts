/*
 * Turns a car's record, its inspections and the fleet settings into decisions and ready Portuguese
 * phrases. The latest withdrawal or return gives the car's state, and that state decides whether a
 * new inspection is accepted, refused or accepted with a warning. Replaying the list in time order
 * gives the links between withdrawals and returns, and the latest inspection of each sort. Monthly
 * inspections, documents and programmed services become deadlines measured against a day, and
 * against the odometer for services. Other rules choose who confirms, check an odometer correction
 * and find a station's contract. Results come back as values; storing them is left to the caller.
 */
import { diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso, hoje, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr, diaEMes, quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista, paraComparar } from '@/data/texto/basico'
import { MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import type { Contrato } from '@/faturamento/tipos'
import {
  type ConfigDaFrota,
  type DocumentacaoDoVeiculo,
  type Motorista,
  type PessoaDaFrota,
  SERVICOS_PROGRAMADOS,
  type ServicoProgramado,
  TIPOS_DE_DOCUMENTO,
  type TipoDeDocumento,
  type TipoDeVistoria,
  tiposDeDocumentacaoDoCarro,
  type Veiculo,
  type Vistoria,
} from '../tipos'
import { comMilhares } from './valores'
import { KM_MAXIMO, MAXIMO_DO_MOTIVO, VENCIMENTOS_PADRAO } from './veiculo'

/** O dia do negócio de qualquer das formas em que uma data se guarda, ou "". */
export const diaNoFusoDaFrota = (valor: unknown): string => diaNoFuso(typeof valor === 'string' ? valor : paraMs(valor))

/** "14h05", com o dia na frente quando não é hoje. */
export function momentoCurto(instante: unknown): string {
  // An instant without an hour gives "", which callers test with && to drop the " desde ..." part
  // of their phrase.
  const hora = horaDoInstante(instante).replace(':', 'h')
  if (!hora || diaNoFusoDaFrota(instante) === hoje()) return hora
  return `${diaEMes(instante)} ${hora}`
}

/**
 * An undefined funcionarioId means the account itself was the person, so quemEra falls back to
 * motoristaUid. A null one is kept as null: someone used a shared account and only the name is
 * known.
 */
type ComQuemFoi = Pick<Vistoria, 'motoristaUid' | 'motoristaNome' | 'funcionarioId'>

/** Quem tinha o carro, ou o abasteceu: a conta de um telefone do posto não é de ninguém. */
export const quemEra = ({ motoristaUid, motoristaNome, funcionarioId = motoristaUid }: ComQuemFoi): PessoaDaFrota => ({
  uid: funcionarioId,
  nome: motoristaNome,
})

/**
 * Uma conta e uma ficha não se comparam, e quem não estava escalado no posto só disse o nome: sem dois ids da mesma espécie, vale o
 * nome.
 */
export function mesmaPessoa(uma: ComQuemFoi, outra: ComQuemFoi): boolean {
  const [era, foi] = [quemEra(uma), quemEra(outra)]
  // Equal ids settle it before their kind is looked at. That lets a record rewritten by
  // naSuaConta, whose funcionarioId now holds an account id, match one made directly from that
  // account.
  if (era.uid && era.uid === foi.uid) return true
  const daMesmaEspecie = (uma.funcionarioId === undefined) === (outra.funcionarioId === undefined)
  // Two different ids of the same kind are two people, even with equal names. An account "u1"
  // against a staff record "f9", or a missing id on either side, is decided by the name as
  // paraComparar normalises it.
  return !(era.uid && foi.uid && daMesmaEspecie) && paraComparar(era.nome) === paraComparar(foi.nome)
}

/** Quem disse o nome no telefone do posto e também tem conta é uma pessoa só. */
export function naSuaConta(contas: readonly { id: string; funcionarioId?: string | null }[]) {
  // Accounts without a funcionarioId stay out of the map, so the empty key used below finds
  // nothing. If two accounts share one, the later account wins.
  const daFicha = new Map(contas.flatMap(({ id, funcionarioId }) => (funcionarioId ? [[funcionarioId, id]] : [])))
  // The map is built once and the returned function can then run over many records. A match yields
  // a copy; otherwise the same object comes back.
  return <R extends Pick<Motorista, 'funcionarioId'>>(registro: R): R => {
    const conta = daFicha.get(registro.funcionarioId ?? '')
    return conta ? { ...registro, funcionarioId: conta } : registro
  }
}

/**
 * Only the in-use variant carries who, since when and which withdrawal, so callers must narrow on
 * estado before reading them.
 */
export type EstadoDoVeiculo =
  | { estado: 'inativo' | 'disponivel' }
  | { estado: 'em-uso'; comUid: string; comNome: string; desde: string; km: number; retiradaId: string }

export function estadoDoVeiculo({
  situacao,
  ultimaVistoria,
}: Pick<Veiculo, 'situacao' | 'ultimaVistoria'>): EstadoDoVeiculo {
  // Being inactive wins over a withdrawal still open. After that only a last inspection of type
  // Retirada means in use; a return, or no inspection yet, leaves the car available.
  if (situacao === 'inativo') return { estado: 'inativo' }
  if (ultimaVistoria?.tipo !== 'Retirada') return { estado: 'disponivel' }
  const { id, em, km, motoristaNome, motoristaUid } = ultimaVistoria
  return { estado: 'em-uso', comUid: motoristaUid, comNome: motoristaNome, desde: em, km, retiradaId: id }
}

type ComQuemSaiu = Pick<Veiculo, 'ultimaVistoria'>

/** Pela conta do telefone do posto saem muitos, e quem o tem agora na mão pode ser outro. */
const estaComigo = ({ ultimaVistoria }: ComQuemSaiu, uid: string): boolean =>
  ultimaVistoria?.motoristaUid === uid && ultimaVistoria.funcionarioId === undefined

/**
 * The name is that of the last inspection, whatever its type, so it says who has the car only
 * while the car is in use. An empty name becomes "outra pessoa".
 */
export const comQuemEsta = (veiculo: ComQuemSaiu, uid: string): string =>
  estaComigo(veiculo, uid) ? 'você' : veiculo.ultimaVistoria?.motoristaNome || 'outra pessoa'

/**
 * An accepted answer may still carry a warning to show; "" means there is nothing to say.
 */
export type RespostaDoPortao = { ok: false; motivo: string } | { ok: true; aviso: string }

export function podeRegistrarVistoria(
  tipo: TipoDeVistoria,
  veiculo: Pick<Veiculo, 'situacao' | 'ultimaVistoria' | 'manutencao'>,
  uid: string,
): RespostaDoPortao {
  const estado = estadoDoVeiculo(veiculo)
  const { abertas, avisos, desde, motivo } = veiculo.manutencao
  const recusar = (frase: string): RespostaDoPortao => ({ ok: false, motivo: frase })
  const aceitar = (aviso = ''): RespostaDoPortao => ({ ok: true, aviso })

  // Comes first because it refuses the three types alike, returns included.
  if (estado.estado === 'inativo') return recusar('Este carro está fora de uso no cadastro da frota.')
  // Open maintenance blocks withdrawals only: a car already out can still be returned, and the
  // monthly inspection can still be done. This is tested before use, so a car both in use and in
  // maintenance is refused for maintenance.
  if (tipo === 'Retirada' && abertas > 0) {
    const quando = momentoCurto(desde)
    return recusar(
      `Este carro está EM MANUTENÇÃO${quando && ` desde ${quando}`}${motivo && ` (${motivo})`}. Ele só sai depois que quem cuida da frota der a baixa da manutenção.`,
    )
  }
  const emUso = estado.estado === 'em-uso' ? estado : null
  const quem = comQuemEsta(veiculo, uid)

  if (tipo === 'Mensal')
    return aceitar(
      emUso ? `Este carro está em uso com ${quem}. A vistoria mensal não muda isso: ele continua em uso.` : '',
    )
  if (tipo === 'Retirada') {
    if (emUso) {
      // Needs a personal withdrawal. On a shared station account the uid matches but funcionarioId
      // is defined, so the next refusal is given instead, with the name of whoever took the car.
      if (estaComigo(veiculo, uid))
        return recusar('Você já está com este carro. Registre a DEVOLUÇÃO dele antes de uma nova retirada.')
      const quando = momentoCurto(emUso.desde)
      // dizComQuemEstava recognises this phrase, the one above and the DISPONÍVEL one by their
      // opening words, with upper and lower case told apart. Rewording an opening means changing
      // that pattern too; the monthly warning, with "em uso" in lower case, does not match.
      return recusar(
        `Este carro está EM USO com ${quem}${quando && ` desde ${quando}`}. Ele precisa ser devolvido antes de outra retirada.`,
      )
    }
    // A reported defect with no open maintenance does not hold the car; it only adds the warning.
    return aceitar(
      avisos > 0
        ? `Há um defeito avisado neste carro${motivo && `: ${motivo}`}. Confira antes de sair — o carro pode rodar, segundo quem avisou.`
        : '',
    )
  }
  // Only returns get here, since the other two types have already answered.
  if (!emUso) return recusar('Este carro está DISPONÍVEL — ninguém retirou. Para usar o carro, registre uma RETIRADA.')
  // Compares account ids alone, without estaComigo, so a station account returning a car it handed
  // out gets no warning even if another person is holding the phone.
  return aceitar(
    emUso.comUid === uid
      ? ''
      : `Este carro foi retirado por ${quem}. Você vai registrar a devolução no lugar dele — o seu nome fica no registro.`,
  )
}

/** Uma das frases acima sobre com quem estava o carro. */
export const dizComQuemEstava = (frase: string): boolean =>
  /^(Você já está com este carro|Este carro está (EM USO|DISPONÍVEL))/.test(frase)

const emDias = (n: number): string => quantidadeComNome(n, 'dia', 'dias')

export interface SituacaoDaMensal {
  estado: 'fora-de-uso' | 'atrasada' | 'vence-hoje' | 'vence-logo' | 'em-dia'
  venceEm: string
  /**
   * Days from the given day to venceEm: negative when late, 0 on the due day and also for a car
   * out of use.
   */
  dias: number
  ultima: Veiculo['ultimaMensal']
  curto: string
  texto: string
}

export function situacaoDaMensal(
  { situacao, ultimaMensal: ultima, criadoEm }: Pick<Veiculo, 'situacao' | 'ultimaMensal' | 'criadoEm'>,
  dia: string,
  { intervaloDias, avisoAntesDias }: Pick<ConfigDaFrota['mensal'], 'intervaloDias' | 'avisoAntesDias'>,
): SituacaoDaMensal {
  if (situacao === 'inativo')
    return {
      estado: 'fora-de-uso',
      venceEm: '',
      dias: 0,
      ultima,
      curto: 'Fora de uso',
      texto: 'Carro fora de uso no cadastro: não tem vistoria mensal.',
    }
  // Counts from the last monthly inspection or, before the first one, from the day the car was
  // registered. With the last on 1 March and an interval of 30 days it falls due on 31 March.
  const base = diaNoFusoDaFrota(ultima ? ultima.em : criadoEm)
  // Without a base date the deadline is the given day itself, so the car asks for its first
  // inspection at once instead of passing as up to date.
  const venceEm = base ? somarDias(base, intervaloDias) : dia
  const dias = diasEntre(dia, venceEm) ?? 0
  const data = diaBr(venceEm)
  const qual = ultima ? 'vistoria mensal' : 'primeira vistoria mensal'
  const comum = { venceEm, dias, ultima }
  if (dias < 0)
    return {
      ...comum,
      estado: 'atrasada',
      curto: `Mensal atrasada há ${emDias(-dias)}`,
      texto: `A ${qual} venceu em ${data} — está atrasada há ${emDias(-dias)}.`,
    }
  if (dias === 0)
    return {
      ...comum,
      estado: 'vence-hoje',
      curto: 'Mensal vence hoje',
      texto: base
        ? `A ${qual} vence hoje (${data}).`
        : 'Este carro ainda não tem vistoria mensal — faça a primeira hoje.',
    }
  // The limit is inclusive. For a deadline on 31 March and a notice of 5 days, 26 March leaves 5
  // and is "vence-logo", while 25 March leaves 6 and is "em-dia".
  if (dias <= avisoAntesDias)
    return {
      ...comum,
      estado: 'vence-logo',
      curto: `Mensal vence em ${emDias(dias)}`,
      texto: `Faltam ${emDias(dias)} para a ${qual} (vence em ${data}).`,
    }
  return {
    ...comum,
    estado: 'em-dia',
    curto: `Mensal em dia até ${data}`,
    texto: ultima
      ? `Vistoria mensal em dia — a próxima até ${data}.`
      : `A primeira vistoria mensal deste carro vence em ${data}.`,
  }
}

/**
 * Position is the sort rank, most urgent first, and the list also defines the allowed values of
 * situacao. Missing data ranks before "em-dia" so that it is seen.
 */
const ORDEM_DOS_VENCIMENTOS = ['vencido', 'vence-logo', 'sem-dado', 'em-dia'] as const

export interface VencimentoDoVeiculo {
  tipo: TipoDeDocumento | ServicoProgramado
  rotulo: string
  situacao: (typeof ORDEM_DOS_VENCIMENTOS)[number]
  venceEm: string
  /**
   * Odometer reading at which it falls due; null when there is no distance limit or it cannot be
   * counted.
   */
  venceKm: number | null
  dias: number | null
  /**
   * Kilometres left, negative once passed. Like dias, null means not measured, which is different
   * from 0.
   */
  km: number | null
  texto: string
}

/** O próprio dia, e o próprio km, ainda valem. */
function situacaoDoPrazo(
  dias: number | null,
  km: number | null,
  aviso: ConfigDaFrota['vencimentos'],
): VencimentoDoVeiculo['situacao'] {
  if (dias === null && km === null) return 'sem-dado'
  // A missing measure becomes infinity, so it can neither expire nor warn and the other one
  // decides. With a notice of 30 days and 1000 km, null days and 800 km left give "vence-logo"; -1
  // km gives "vencido" whatever the days.
  const falta = [dias, km].map(resta => resta ?? Number.POSITIVE_INFINITY) as [number, number]
  if (falta[0] < 0 || falta[1] < 0) return 'vencido'
  return falta[0] <= aviso.dias || falta[1] <= aviso.km ? 'vence-logo' : 'em-dia'
}

function textoDoDia(venceEm: string, dias: number | null): string {
  if (dias === null) return ''
  if (dias === 0) return 'vence hoje'
  return `${dias < 0 ? 'venceu' : 'vence'} em ${diaBr(venceEm)}`
}

function textoDoKm(venceKm: number | null, km: number | null): string {
  if (km === null || venceKm === null) return ''
  const resta = comMilhares(Math.abs(km))
  // km is what is left, so its sign picks the wording. Due at 50000 with the car at 50300 gives
  // -300, and the text says it passed by 300 km.
  return km < 0
    ? `venceu aos ${comMilhares(venceKm)} km (passou ${resta} km)`
    : `vence aos ${comMilhares(venceKm)} km (restam ${resta} km)`
}

interface Prazo extends Pick<VencimentoDoVeiculo, 'tipo' | 'rotulo' | 'venceEm'> {
  venceKm?: number | null
  /** O que se diz de um prazo que não está no cadastro. */
  semDado: string
  /** Porque não se contam os quilômetros. */
  kmPorContar?: string
}

export function vencimentosDoVeiculo(
  { documentos, programados }: Pick<DocumentacaoDoVeiculo, 'documentos' | 'programados'>,
  kmAtual: number,
  dia: string,
  aviso: ConfigDaFrota['vencimentos'] = VENCIMENTOS_PADRAO,
): VencimentoDoVeiculo[] {
  // Documents and services share this path, so both follow the same limits and wording. The date
  // text, the distance text and the reason for not counting are joined when present; semDado
  // appears only if the three are empty.
  const vencimento = ({ tipo, rotulo, venceEm, venceKm = null, semDado, kmPorContar }: Prazo): VencimentoDoVeiculo => {
    const dias = diasEntre(dia, venceEm)
    const km = venceKm === null ? null : venceKm - kmAtual
    const texto =
      [textoDoDia(venceEm, dias), textoDoKm(venceKm, km), kmPorContar].filter(Boolean).join(' · ') || semDado
    const peloQueSeSabe = situacaoDoPrazo(dias, km, aviso)
    // An uncounted distance takes away only the "em-dia" verdict. A date that has expired or is
    // close still prevails, because it is known regardless of the odometer.
    const situacao = kmPorContar && peloQueSeSabe === 'em-dia' ? 'sem-dado' : peloQueSeSabe
    return { tipo, rotulo, situacao, venceEm, venceKm, dias, km, texto }
  }
  const dosDocumentos = tiposDeDocumentacaoDoCarro.map(tipo =>
    vencimento({
      tipo,
      rotulo: TIPOS_DE_DOCUMENTO[tipo],
      venceEm: documentos[tipo]?.vence ?? '',
      semDado: 'sem a data no cadastro',
    }),
  )
  const dosServicos = Object.entries(programados).map(([tipo, { cadaKm, cadaMeses, ultimoKm, ultimoEm }]) => {
    // A oficina pode ter lido o painel depois da última vistoria, mas não tanto: o painel é outro, ou o km ainda não se disse.
    const deOutroPainel = ultimoKm !== null && !!cadaKm && ultimoKm - kmAtual > cadaKm
    // With a service every 10000 km last done at 120000, a car at 119500 is only 500 behind and
    // falls due at 130000. A car at 5000 is 115000 behind, so no distance deadline is made and
    // kmPorContar explains why; a deadline by months still counts.
    return vencimento({
      tipo: tipo as ServicoProgramado,
      rotulo: SERVICOS_PROGRAMADOS[tipo as ServicoProgramado],
      venceEm: ultimoEm && cadaMeses ? somarMeses(ultimoEm, cadaMeses) : '',
      venceKm: ultimoKm !== null && cadaKm && !deOutroPainel ? ultimoKm + cadaKm : null,
      semDado: 'sem a última no cadastro',
      kmPorContar: deOutroPainel
        ? `a última foi aos ${comMilhares(ultimoKm)} km, e o carro está com ${comMilhares(kmAtual)} km`
        : '',
    })
  })
  const lugar = ({ situacao }: VencimentoDoVeiculo) => ORDEM_DOS_VENCIMENTOS.indexOf(situacao)
  const semDias = Number.MAX_SAFE_INTEGER
  return [...dosDocumentos, ...dosServicos].sort(
    (a, b) => lugar(a) - lugar(b) || (a.dias ?? semDias) - (b.dias ?? semDias),
  )
}

/**
 * Keeps the incoming order. "sem-dado" is left out here and reported by oQueFaltaNosPrazos, which
 * groups labels sharing the same text.
 */
export const vencimentosParaAvisar = (vencimentos: readonly VencimentoDoVeiculo[]): VencimentoDoVeiculo[] =>
  vencimentos.filter(({ situacao }) => situacao === 'vencido' || situacao === 'vence-logo')

/** Os prazos que não se contam, e porquê: um carro sem eles não está em dia. */
export const oQueFaltaNosPrazos = (vencimentos: readonly VencimentoDoVeiculo[]): string[] =>
  [
    ...agruparPor(
      vencimentos.filter(({ situacao }) => situacao === 'sem-dado'),
      ({ texto }) => texto,
    ),
  ].map(([texto, iguais]) => `${emLista(iguais.map(({ rotulo }) => rotulo))}: ${texto}`)

/**
 * Both the type and the comparison of changes come from this list, so a field added here is also
 * checked against what is stored.
 */
const CAMPOS_DO_PAR = ['retiradaId', 'devolucaoId', 'foraDeOrdem', 'retiradaAbertaId'] as const
export type ParDaVistoria = Pick<Vistoria, (typeof CAMPOS_DO_PAR)[number]>
type VistoriaComPar = Pick<Vistoria, 'id' | 'em' | 'tipo'> & ParDaVistoria

export interface Pareamento<V> {
  /** Por vistoria, só os campos que têm de mudar. */
  mudancas: Record<string, Partial<ParDaVistoria>>
  /**
   * The last withdrawal or return; monthly inspections are kept apart because they do not change
   * who has the car.
   */
  ultima: V | null
  ultimaMensal: V | null
}

export const naOrdemDoTempo = (a: Pick<Vistoria, 'id' | 'em'>, b: Pick<Vistoria, 'id' | 'em'>): number => {
  // Instants are compared as text, which follows time only if they share one sortable format.
  // Equal instants are ordered by id, so the pairing does not depend on the order in which records
  // arrive.
  if (a.em !== b.em) return a.em < b.em ? -1 : 1
  return a.id < b.id ? -1 : Number(a.id > b.id)
}

/** `janelaCortada`: a lista começa a meio da história do carro, e da primeira não se sabe o que veio antes. */
export function parearRetiradasEDevolucoes<V extends VistoriaComPar>(
  vistorias: readonly V[],
  { janelaCortada = false }: { janelaCortada?: boolean } = {},
): Pareamento<V> {
  // filter already makes a new array, so sorting leaves the caller's list untouched. Records
  // without an id or instant take no part.
  const comData = vistorias.filter(({ id, em }) => id && em).sort(naOrdemDoTempo)
  const trocas = comData.filter(({ tipo }) => tipo !== 'Mensal')
  const pares = new Map<string, ParDaVistoria>()
  // Holds the withdrawal still waiting for its return. For withdrawals A and B followed by return
  // C, B is marked as made with the car in use and points to A, C pairs with B, and A stays
  // without a return.
  let aberta: V | null = null
  for (const vistoria of trocas) {
    // Starts with null in the four fields, so a stored link that no longer holds shows up as a
    // difference and gets cleared.
    const par: ParDaVistoria = { retiradaId: null, devolucaoId: null, foraDeOrdem: null, retiradaAbertaId: null }
    pares.set(vistoria.id, par)
    if (vistoria.tipo === 'Devolução') {
      if (aberta) {
        par.retiradaId = aberta.id
        // The entry exists because each withdrawal is put in the map before it becomes the open
        // one.
        pares.get(aberta.id)!.devolucaoId = vistoria.id
      } else par.foraDeOrdem = 'devolucao-sem-retirada'
      aberta = null
      continue
    }
    if (aberta) {
      par.foraDeOrdem = 'retirada-com-carro-em-uso'
      par.retiradaAbertaId = aberta.id
    }
    aberta = vistoria
  }
  const mudancas: Pareamento<V>['mudancas'] = {}
  // With a cut window the first exchange still opens or closes the car for the next ones, but no
  // change is reported for it, since what came before is unknown.
  for (const vistoria of janelaCortada ? trocas.slice(1) : trocas) {
    const par = pares.get(vistoria.id)!
    // Absent and empty stored values count as null, so old records without these fields are not
    // rewritten for nothing.
    const mudaram = CAMPOS_DO_PAR.filter(campo => (vistoria[campo] || null) !== par[campo])
    if (mudaram.length) mudancas[vistoria.id] = Object.fromEntries(mudaram.map(campo => [campo, par[campo]]))
  }
  return {
    mudancas,
    ultima: trocas.at(-1) ?? null,
    ultimaMensal: comData.findLast(({ tipo }) => tipo === 'Mensal') ?? null,
  }
}

export interface PessoasDaFrota<O extends string> {
  origem: O
  /**
   * Same length and order as nomes: position i in both is the same person.
   */
  uids: string[]
  nomes: string[]
}

/** A primeira lista que tem alguém. */
function primeiraComGente<O extends string>(
  listas: readonly (readonly [origem: O, uids: readonly string[], pessoas: readonly PessoaDaFrota[]])[],
  ninguem: O,
): PessoasDaFrota<O> {
  // The uids decide, not the people. Lists are not merged: one person chosen on the car hides the
  // whole company list. A uid without a matching name still appears, as "pessoa designada".
  const achada = listas.find(([, uids]) => uids.length > 0)
  if (!achada) return { origem: ninguem, uids: [], nomes: [] }
  const [origem, uids, pessoas] = achada
  return {
    origem,
    uids: [...uids],
    nomes: uids.map(uid => pessoas.find(pessoa => pessoa.uid === uid)?.nome || 'pessoa designada'),
  }
}

type Recebedores = Pick<Veiculo, 'recebedoresUids' | 'recebedores'>

/** "papel": ninguém foi escolhido, e vale o direito de cada um. */
export const quemConfirmaAVistoria = (veiculo: Recebedores, config: Recebedores) =>
  primeiraComGente<'veiculo' | 'empresa' | 'papel'>(
    [
      ['veiculo', veiculo.recebedoresUids, veiculo.recebedores],
      ['empresa', config.recebedoresUids, config.recebedores],
    ],
    'papel',
  )

/**
 * Tries the car's own monthly list, the company's, then the receivers of the car and of the
 * company. The last two both answer "frota", so the origin does not tell them apart. A null car
 * skips straight to the company lists.
 */
export const quemFazAMensal = (
  veiculo: (Recebedores & Pick<Veiculo, 'responsaveisMensalUids' | 'responsaveisMensal'>) | null,
  config: Recebedores & { mensal: Pick<ConfigDaFrota['mensal'], 'responsaveisUids' | 'responsaveis'> },
) =>
  primeiraComGente<'veiculo' | 'empresa' | 'frota' | 'ninguem'>(
    [
      ['veiculo', veiculo?.responsaveisMensalUids ?? [], veiculo?.responsaveisMensal ?? []],
      ['empresa', config.mensal.responsaveisUids, config.mensal.responsaveis],
      ['frota', veiculo?.recebedoresUids ?? [], veiculo?.recebedores ?? []],
      ['frota', config.recebedoresUids, config.recebedores],
    ],
    'ninguem',
  )

export interface RotuloDaConfirmacao {
  tom: 'confirmada' | 'recusada' | 'confirmar-agora' | 'falta-outra-pessoa' | 'aguardando'
  texto: string
  detalhe: string
}

export function rotuloDaConfirmacao(
  {
    status,
    motoristaUid,
    aprovadorNome,
    confirmacaoPropria,
  }: Pick<Vistoria, 'status' | 'motoristaUid' | 'aprovadorNome' | 'confirmacaoPropria'>,
  uid: string,
  podeConfirmarAgora: boolean,
  quemConfirma: readonly string[],
): RotuloDaConfirmacao {
  const quem = quemConfirma.join(' ou ') || 'quem cuida da frota'
  // The registering account gets its own wording below. Order matters: a decided status comes
  // first, then the right to confirm now, which wins even for whoever registered and is then
  // announced as "baixa própria".
  const registrou = motoristaUid === uid
  if (status === 'Aprovada') {
    const por = aprovadorNome ? `por ${aprovadorNome}` : ''
    const detalhe = confirmacaoPropria ? `por ${aprovadorNome || 'quem registrou'} (baixa própria)` : por
    return { tom: 'confirmada', texto: 'Confirmada', detalhe }
  }
  if (status === 'Reprovada')
    return {
      tom: 'recusada',
      texto: 'Não confirmada',
      detalhe: aprovadorNome ? `recusada por ${aprovadorNome}` : 'recusada',
    }
  if (podeConfirmarAgora)
    return {
      tom: 'confirmar-agora',
      texto: 'Confirmar agora',
      detalhe: registrou ? 'você é responsável — fica marcado como baixa própria' : 'você confere e assina',
    }
  if (registrou)
    return {
      tom: 'falta-outra-pessoa',
      texto: 'Falta outra pessoa confirmar',
      detalhe: `você registrou; confirma ${quem}`,
    }
  return { tom: 'aguardando', texto: 'Aguardando confirmação', detalhe: `de ${quem}` }
}

export type CorrecaoConferida = { ok: false; erro: string } | { ok: true; km: number; motivo: string }

function kmInteiro(valor: unknown): number | null {
  // Only digits, with spaces around them allowed, become a number. "12.000" and "12,5" stay text
  // and fail the integer test, giving null rather than a guessed value.
  const km = typeof valor === 'string' && /^\d+$/.test(valor.trim()) ? Number(valor) : valor
  return Number.isInteger(km) && Number(km) >= 0 && Number(km) <= KM_MAXIMO ? Number(km) : null
}

/**
 * Checks run in the order the user should fix them, and the first failure is returned. A km below
 * the current one is accepted, since a correction may go down; only an equal one is refused. The
 * motive is measured after trimming, so spaces do not count.
 */
export function validarCorrecaoDeKm(kmAtual: number, pedido: { km: unknown; motivo: unknown }): CorrecaoConferida {
  const recusar = (erro: string): CorrecaoConferida => ({ ok: false, erro })
  const km = kmInteiro(pedido.km)
  if (km === null) return recusar('Escreva o km do painel em número inteiro (sem vírgula).')
  if (km === kmAtual) return recusar(`O carro já está com ${comMilhares(km)} km — nada a corrigir.`)
  const motivo = typeof pedido.motivo === 'string' ? pedido.motivo.trim() : ''
  if (motivo.length < MINIMO_DA_JUSTIFICATIVA)
    return recusar(
      `Explique o motivo da correção (pelo menos ${MINIMO_DA_JUSTIFICATIVA} letras): ele fica no histórico do carro.`,
    )
  if (motivo.length > MAXIMO_DO_MOTIVO) return recusar(`O motivo passou de ${MAXIMO_DO_MOTIVO} letras.`)
  return { ok: true, km, motivo }
}

export interface ContratoDoPosto {
  id: string
  numero: string
  /**
   * Which rule found it: an address naming the station, or the station's client.
   */
  por: 'posto' | 'cliente'
}

export function contratoPeloPosto(
  posto: { id: string; clienteId?: string } | null | undefined,
  contratos: readonly Pick<Contrato, 'id' | 'numero' | 'clienteId' | 'status' | 'enderecos'>[],
): ContratoDoPosto | null {
  if (!posto?.id) return null
  // A contract with status undefined counts as active.
  const ativos = contratos.filter(({ status = 'Ativo' }) => status === 'Ativo')
  const resposta = ({ id, numero }: (typeof ativos)[number], por: ContratoDoPosto['por']) => ({
    id,
    numero: String(numero ?? '').slice(0, 60),
    por,
  })
  // An explicit link to the station beats the client, and the first such contract is taken.
  const doPosto = ativos.find(({ enderecos }) => enderecos?.some(({ postoId }) => postoId === posto.id))
  if (doPosto) return resposta(doPosto, 'posto')
  // The client serves only when it leaves a single active contract; with two the choice would be
  // arbitrary, so the answer is null. The first test stops two missing client ids from matching
  // each other.
  const doCliente = ativos.filter(({ clienteId }) => clienteId && clienteId === posto.clienteId)
  return doCliente.length === 1 ? resposta(doCliente[0]!, 'cliente') : null
}
