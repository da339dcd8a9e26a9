import { comoMapa } from '@nuvem/comum/valores'
import { diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { aparado } from '@/data/texto/basico'
import { paradasEm, resumoNoCarro } from '../consertar/manutencao'
import { diaNoFusoDaFrota, quemEra } from '../regras/frota'
import { inteiroEntre, numero, texto, umDe } from '../regras/valores'
import type { ManutencaoFrota, MultaDeTransito, PessoaDaFrota, UsoDoVeiculo } from '../tipos'
import { quemOTrouxe } from '../usos/usos'

export type SituacaoDaMulta = MultaDeTransito['situacao']

export const ROTULOS_DA_MULTA: Readonly<Record<SituacaoDaMulta, string>> = {
  'a-indicar': 'A indicar',
  indicada: 'Condutor indicado',
  'nao-indicar': 'A empresa assume',
  cancelada: 'Cancelada',
  recorrida: 'Em recurso',
  paga: 'Paga',
}
const SITUACOES = Object.keys(ROTULOS_DA_MULTA) as SituacaoDaMulta[]

const dia = (valor: unknown): string => (ehDiaIso(valor) ? valor : '')
const instante = (valor: unknown): string => (paraMs(valor) === null ? '' : texto(valor, 40))
const inteiroAte = (valor: unknown, maximo: number): number | null =>
  Number.isInteger(valor) ? inteiroEntre(valor, 0, maximo) : null

function lerCondutor(valor: unknown): MultaDeTransito['condutor'] {
  const { uid, nome, origem, usoId } = comoMapa(valor)
  const lido = texto(nome, 120)
  return lido
    ? { uid: texto(uid, 128), nome: lido, origem: umDe(origem, ['uso'], 'manual'), usoId: texto(usoId, 128) }
    : null
}

export function lerMulta(dados: unknown, id: string): MultaDeTransito {
  const m = comoMapa(dados)
  return {
    id,
    veiculoId: texto(m.veiculoId, 128),
    placa: texto(m.placa, 12),
    auto: texto(m.auto, 40),
    orgao: texto(m.orgao, 120),
    infracaoEm: instante(m.infracaoEm),
    local: texto(m.local, 200),
    enquadramento: texto(m.enquadramento, 300),
    valorCentavos: inteiroAte(m.valorCentavos, Number.MAX_SAFE_INTEGER),
    pontos: inteiroAte(m.pontos, 40),
    recebidaEm: dia(m.recebidaEm),
    prazoIndicacao: dia(m.prazoIndicacao),
    condutor: lerCondutor(m.condutor),
    situacao: umDe(m.situacao, SITUACOES, 'a-indicar'),
    indicadaEm: dia(m.indicadaEm),
    indicadaPorNome: texto(m.indicadaPorNome, 120),
    motivo: texto(m.motivo, 500),
    criadoPorUid: texto(m.criadoPorUid, 128),
    criadoPorNome: texto(m.criadoPorNome, 120),
    criadoEm: instante(m.criadoEm),
  }
}

/** O que está escrito na notificação. */
export type DadosDaMulta = Pick<
  MultaDeTransito,
  | 'veiculoId'
  | 'placa'
  | 'auto'
  | 'orgao'
  | 'infracaoEm'
  | 'local'
  | 'enquadramento'
  | 'valorCentavos'
  | 'pontos'
  | 'recebidaEm'
  | 'prazoIndicacao'
>

export const errosDaMulta = ({
  veiculoId,
  auto,
  infracaoEm,
  prazoIndicacao,
  valorCentavos,
  recebidaEm,
}: DadosDaMulta) => ({
  veiculoId: !veiculoId && 'Escolha o veículo (a placa da notificação).',
  auto: !auto.trim() && 'O número do auto de infração está na notificação.',
  infracaoEm: paraMs(infracaoEm) === null && 'A data e a HORA da infração (é a hora que mostra quem dirigia).',
  prazoIndicacao:
    (!prazoIndicacao &&
      'A data-limite para indicar o condutor está impressa na notificação — o sistema não inventa esse prazo.') ||
    (recebidaEm !== '' &&
      prazoIndicacao < recebidaEm &&
      'A data-limite vem antes de a notificação chegar: confira as duas datas no papel.'),
  valorCentavos: valorCentavos === null && 'O valor da multa.',
})

export const dadosDaMulta = (multa: DadosDaMulta): DadosDaMulta => ({
  veiculoId: multa.veiculoId,
  placa: multa.placa,
  auto: aparado(multa.auto, 40),
  orgao: aparado(multa.orgao, 120),
  infracaoEm: multa.infracaoEm,
  local: aparado(multa.local, 200),
  enquadramento: aparado(multa.enquadramento, 300),
  valorCentavos: multa.valorCentavos,
  pontos: multa.pontos,
  recebidaEm: multa.recebidaEm,
  prazoIndicacao: multa.prazoIndicacao,
})

/** O registro de `frota_multas`, como nasce. */
export const montarMulta = (multa: DadosDaMulta, { uid, nome }: PessoaDaFrota, agoraISO: string) => ({
  ...dadosDaMulta(multa),
  condutor: null,
  situacao: 'a-indicar' as const,
  indicadaEm: '',
  indicadaPorNome: '',
  motivo: '',
  criadoPorUid: uid,
  criadoPorNome: nome,
  criadoEm: agoraISO,
})

// Quem dirigia

export interface QuemDirigia {
  condutor: MultaDeTransito['condutor']
  explicacao: string
  candidatos: UsoDoVeiculo[]
}

/** O que o carro fez à volta da infração. */
export interface HistoriaDoCarro {
  usos: readonly UsoDoVeiculo[]
  manutencoes: readonly ManutencaoFrota[]
  /** Está fora de uso, ou já se apagou: ninguém devolve o carro que se vendeu. */
  foraDeUso?: boolean
}

/** O carro que se foi de reboque não tem devolução, e o uso dele parece continuar. */
const naOficinaDesde = ({ manutencoes }: HistoriaDoCarro, infracaoEm: string): string =>
  resumoNoCarro(paradasEm(manutencoes, infracaoEm), []).desde

const retirouEm = ({ retirada }: UsoDoVeiculo): number | null => paraMs(retirada?.em)

/**
 * Não devolveu, e o carro saiu outra vez antes da infração, ou saiu da frota: não se sabe até quando esteve com ele. Se ainda
 * saiu depois da infração, nela ainda era da frota.
 */
function ficouPorDevolver(uso: UsoDoVeiculo, { usos, foraDeUso }: HistoriaDoCarro, infracao: number): boolean {
  const saiu = retirouEm(uso) ?? 0
  const saidasSeguintes = usos.flatMap(outro => retirouEm(outro) ?? []).filter(quando => quando > saiu)
  const jaNaoEraDaFrota = !!foraDeUso && !saidasSeguintes.some(quando => quando > infracao)
  return !uso.devolucao && (jaNaoEraDaFrota || saidasSeguintes.some(quando => quando <= infracao))
}

function tinhaOCarro(uso: UsoDoVeiculo, infracao: number, agoraIso: string): boolean {
  const saiu = retirouEm(uso)
  const voltou = paraMs(uso.devolucao ? uso.devolucao.em : agoraIso)
  return saiu !== null && voltou !== null && saiu <= infracao && infracao <= voltou
}

/** Quem não o devolveu já não o tinha, se alguém o devolveu depois dele, e antes da infração. */
const outroODevolveu = (uso: UsoDoVeiculo, { usos }: HistoriaDoCarro, infracao: number): boolean =>
  !uso.devolucao &&
  usos.some(({ devolucao }) => {
    const voltou = paraMs(devolucao?.em)
    return voltou !== null && voltou > (retirouEm(uso) ?? 0) && voltou < infracao
  })

/** Corrigida a hora ou a placa, o uso em que se achou o condutor pode já não provar nada. */
export function provaAPosse(
  uso: UsoDoVeiculo,
  historia: HistoriaDoCarro,
  infracaoEm: string,
  agoraIso: string,
): boolean {
  const infracao = paraMs(infracaoEm)
  return (
    infracao !== null &&
    tinhaOCarro(uso, infracao, agoraIso) &&
    !ficouPorDevolver(uso, historia, infracao) &&
    !quemOTrouxe(uso, historia.usos) &&
    !naOficinaDesde(historia, infracaoEm)
  )
}

export function quemDirigia(infracaoEm: string, historia: HistoriaDoCarro, agoraIso: string): QuemDirigia {
  const { usos } = historia
  const ninguem = (explicacao: string, candidatos: UsoDoVeiculo[] = []) => ({ condutor: null, explicacao, candidatos })
  const infracao = paraMs(infracaoEm)
  if (infracao === null) return ninguem('Sem a hora da infração não dá para saber quem dirigia.')
  const cobrem = usos.filter(uso => tinhaOCarro(uso, infracao, agoraIso))
  const diaDaInfracao = diaNoFusoDaFrota(infracaoEm)
  const doDia = usos.filter(({ retirada, devolucao }) =>
    [retirada, devolucao].some(metade => metade && diaNoFusoDaFrota(metade.em) === diaDaInfracao),
  )
  const parado = naOficinaDesde(historia, infracaoEm)
  if (parado)
    return ninguem(`O carro estava na oficina desde ${diaBr(parado)}: confira a placa e a hora.`, [
      ...new Set([...cobrem, ...doDia]),
    ])
  const tinham = cobrem.filter(uso => !outroODevolveu(uso, historia, infracao))
  const [uso, outro] = tinham.length === 1 ? tinham : cobrem
  if (outro)
    return ninguem(
      'Mais de um uso registrado cobre a hora da infração (retirada sem devolução no meio): escolha quem dirigia.',
      cobrem,
    )
  const trouxe = uso && quemOTrouxe(uso, usos)
  if (trouxe)
    return ninguem(
      `${quemEra(uso.retirada!).nome || 'Alguém'} retirou o carro, e quem o devolveu foi ${trouxe.nome || 'outra pessoa'}: confira e escolha quem dirigia.`,
      [...new Set([uso, ...doDia])],
    )
  if (uso?.retirada && !ficouPorDevolver(uso, historia, infracao)) {
    const { em } = uso.retirada
    const { uid, nome: dito } = quemEra(uso.retirada)
    // Num uso de vários dias, a hora sozinha não diz o que veio antes.
    const hora = (quando: string) =>
      diaNoFusoDaFrota(quando) === diaNoFusoDaFrota(em)
        ? horaDoInstante(quando)
        : `${horaDoInstante(quando)} de ${diaBr(quando)}`
    const volta = uso.devolucao ? `devolveu às ${hora(uso.devolucao.em)}` : 'ainda estava com o carro'
    const nome = dito || 'Quem retirou'
    return {
      condutor: { uid, nome, origem: 'uso', usoId: uso.id },
      explicacao: `${nome} retirou o carro às ${horaDoInstante(em)} de ${diaBr(em)} e ${volta} — a infração foi às ${hora(infracaoEm)}.`,
      candidatos: [],
    }
  }
  if (uso)
    return ninguem(
      historia.foraDeUso
        ? 'Quem retirou o carro antes da infração não registrou a devolução, e ele já não está em uso na frota: confira até quando esteve com ele.'
        : 'Quem retirou o carro antes da infração não registrou a devolução, e ele saiu depois com outra pessoa: confira e escolha quem dirigia.',
      [...new Set([uso, ...doDia])],
    )
  return doDia.length
    ? ninguem(
        'Nenhum uso registrado cobre a hora exata da infração; estes são os usos do mesmo dia — confira e escolha.',
        doDia,
      )
    : ninguem(
        'Nenhum uso registrado neste dia: o carro saiu sem vistoria, ou a placa/hora da notificação não confere. Confira antes de indicar.',
      )
}

type Condutor = NonNullable<MultaDeTransito['condutor']>

const peloNome = ({ uid, nome }: PessoaDaFrota): Condutor => ({
  uid,
  nome: nome || 'Quem retirou',
  origem: 'manual',
  usoId: '',
})

/**
 * Quem se oferece para escolher: de cada uso, quem levou o carro e, se foi outro, quem o trouxe. O uso que não prova a posse diz um nome,
 * e mais nada.
 */
export function quemSePodeEscolher(
  { condutor, candidatos }: QuemDirigia,
  historia: HistoriaDoCarro,
  infracaoEm: string,
  agoraIso: string,
): Condutor[] {
  if (condutor) return [condutor]
  const levaram = candidatos.map((uso): Condutor => {
    const levou = peloNome(quemEra((uso.retirada ?? uso.devolucao)!))
    return provaAPosse(uso, historia, infracaoEm, agoraIso) ? { ...levou, origem: 'uso', usoId: uso.id } : levou
  })
  const trouxeram = candidatos.flatMap(uso => quemOTrouxe(uso, historia.usos) ?? []).filter(({ nome }) => nome)
  const porPessoa = new Map<string, Condutor>()
  for (const quem of [...levaram, ...trouxeram.map(peloNome)]) {
    const chave = quem.uid || quem.nome
    if (quem.origem === 'uso' || !porPessoa.has(chave)) porPessoa.set(chave, quem)
  }
  return [...porPessoa.values()]
}

// O prazo

export interface PrazoDaIndicacao {
  urgencia: 'resolvida' | 'sem-prazo' | 'vencida' | 'vence-logo' | 'em-dia'
  texto: string
}

const DIAS_DE_AVISO = 10

type MultaComPrazo = Pick<MultaDeTransito, 'situacao' | 'prazoIndicacao'> &
  Partial<Pick<MultaDeTransito, 'indicadaEm' | 'motivo'>>

/** Recorrer ou pagar não suspende o prazo. O motivo é de quem já tinha decidido não indicar. */
const esperaAIndicacao = ({ situacao, indicadaEm, motivo }: MultaComPrazo): boolean =>
  situacao === 'a-indicar' || ((situacao === 'recorrida' || situacao === 'paga') && !indicadaEm && !motivo)

function prazoQueCorre(prazoIndicacao: string, hoje: string): PrazoDaIndicacao {
  const dias = diasEntre(hoje, prazoIndicacao)
  if (dias === null) return { urgencia: 'sem-prazo', texto: 'sem a data-limite — digite a que está na notificação' }
  if (dias < 0)
    return {
      urgencia: 'vencida',
      texto: `o prazo venceu há ${quantidadeComNome(-dias, 'dia', 'dias')} — sem indicar, a empresa paga a NIC (2× a multa, CTB art. 257 §8º)`,
    }
  if (dias === 0) return { urgencia: 'vence-logo', texto: 'o prazo para indicar acaba HOJE' }
  return dias <= DIAS_DE_AVISO
    ? { urgencia: 'vence-logo', texto: `faltam ${quantidadeComNome(dias, 'dia', 'dias')} para indicar o condutor` }
    : { urgencia: 'em-dia', texto: `faltam ${dias} dias para indicar` }
}

export function prazoDaIndicacao(multa: MultaComPrazo, hoje: string): PrazoDaIndicacao {
  const situacao = ROTULOS_DA_MULTA[multa.situacao]
  const prazo = prazoQueCorre(multa.prazoIndicacao, hoje)
  // A que se pagou, e já não se pode indicar, acabou.
  const acabou = multa.situacao === 'paga' && (prazo.urgencia === 'vencida' || prazo.urgencia === 'sem-prazo')
  if (acabou || !esperaAIndicacao(multa)) return { urgencia: 'resolvida', texto: situacao }
  return multa.situacao === 'a-indicar' ? prazo : { ...prazo, texto: `${situacao}: ${prazo.texto}` }
}

// As mudanças de situação

/** Também quem pagou ou decidiu assumir a multa: com o condutor indicado a tempo, a NIC não vem. */
export const aindaSeIndica = ({ situacao, indicadaEm }: Pick<MultaDeTransito, 'situacao' | 'indicadaEm'>): boolean =>
  situacao === 'a-indicar' ||
  situacao === 'recorrida' ||
  ((situacao === 'paga' || situacao === 'nao-indicar') && !indicadaEm)

/** O mesmo condutor pode passar a ter, ou a perder, o uso que o prova. */
export const ehOutroCondutor = (era: MultaDeTransito['condutor'], passa: MultaDeTransito['condutor']): boolean =>
  !!era && (era.uid !== passa?.uid || era.nome !== passa.nome)

/** Numa multa em recurso, quem se escolhe depois de indicar outro ainda não se indicou. */
export const escolhaDoCondutor = (
  { condutor: era, indicadaEm }: Pick<MultaDeTransito, 'condutor' | 'indicadaEm'>,
  condutor: Condutor,
): Partial<MultaDeTransito> => ({
  condutor,
  ...(indicadaEm && ehOutroCondutor(era, condutor) && { indicadaEm: '', indicadaPorNome: '' }),
})

/** A que já se pagou continua paga: como indicada, alguém a pagaria outra vez. O condutor é o que se leu ao indicar. */
export const indicacaoDaMulta = (
  { situacao, motivo, condutor }: Pick<MultaDeTransito, 'situacao' | 'motivo' | 'condutor'>,
  indicadaEm: string,
  indicadaPorNome: string,
): Partial<MultaDeTransito> => ({
  situacao: situacao === 'paga' ? 'paga' : 'indicada',
  condutor,
  indicadaEm,
  indicadaPorNome,
  // O porquê de não se indicar já não vale.
  ...(motivo && { motivo: '' }),
})

/**
 * O motivo fica com quem decidiu não indicar. O da que afinal não estava cancelada já não vale, e com ele o prazo pareceria
 * resolvido; a que já se pagou continua paga.
 */
export const mudancaDaSituacao = (
  { situacao: era }: Pick<MultaDeTransito, 'situacao'>,
  situacao: SituacaoDaMulta,
  motivo = '',
): Partial<MultaDeTransito> => ({
  situacao: era === 'paga' && situacao === 'nao-indicar' ? 'paga' : situacao,
  ...((motivo || era === 'cancelada') && { motivo: aparado(motivo, 500) }),
})

export const MINIMO_DO_MOTIVO_DA_MULTA = 10

type MudancaDaMulta = Pick<MultaDeTransito, 'situacao'> & Partial<Pick<MultaDeTransito, 'indicadaEm' | 'motivo'>>

export function pendenciasDaSituacaoDaMulta(
  { condutor }: Pick<MultaDeTransito, 'condutor'>,
  { situacao, indicadaEm = '', motivo = '' }: MudancaDaMulta,
  hoje: string,
): string[] {
  const curto = motivo.trim().length < MINIMO_DO_MOTIVO_DA_MULTA
  const pendencias = [
    situacao === 'indicada' && !condutor && 'Escolha quem dirigia antes de marcar como indicada.',
    situacao === 'indicada' &&
      !ehDiaIso(indicadaEm) &&
      'A data em que a indicação foi feita (no Detran ou no órgão autuador).',
    situacao === 'indicada' && indicadaEm > hoje && 'A data da indicação não pode ser depois de hoje.',
    situacao === 'nao-indicar' &&
      curto &&
      'Escreva por que a empresa assume a multa (pelo menos 10 letras) — sem indicar, vem a NIC de 2× o valor.',
    situacao === 'cancelada' && curto && 'Escreva por que a multa foi cancelada (pelo menos 10 letras).',
  ]
  return pendencias.filter(pendencia => pendencia !== false)
}

/** A multa por não indicar: duas vezes o valor. */
export const valorDaNic = (valorCentavos: number | null): number | null =>
  valorCentavos === null ? null : numero(valorCentavos * 2)
