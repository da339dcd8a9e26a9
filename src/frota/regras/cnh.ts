/*
 * Reads a driver's CNH from raw data and decides whether that person may take a given vehicle on a
 * given day. Reading normalises each field and drops a release that lacks a proper reason or end
 * date, so the verdict can rely on whatever release is left. The verdict checks for missing data,
 * then category, then expiry, and stops at the first problem. A release turns a block into a
 * warning but does not hide the reason. The last function checks a release as it is being written,
 * with the same minimum for the reason.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import type { CnhDoCondutor, TipoDeVeiculo } from '../tipos'
import { texto } from './valores'
import { MAXIMO_DO_MOTIVO } from './veiculo'

/** Cada categoria e as que ela também permite dirigir. */
const PERMITE: Readonly<Record<string, string>> = { A: 'A', B: 'B', C: 'CB', D: 'DCB', E: 'EDCB' }
/**
 * The key order matters: lerCnhDoCondutor filters this list, so "DA" is stored as "AD" and a
 * repeated letter counts once.
 */
export const CATEGORIAS_DA_CNH = Object.keys(PERMITE)

const MINIMO_DO_MOTIVO_DA_LIBERACAO = 10
export const MAXIMO_DE_DIAS_DA_LIBERACAO = 7
/** Dias depois do vencimento em que a lei ainda deixa dirigir. */
const TOLERANCIA = 30

/**
 * Accepts data of unknown shape and fills what is missing instead of failing. An invalid validade
 * becomes '', which travaDaCnh later treats as a CNH not yet registered.
 */
export function lerCnhDoCondutor(dados: unknown, uid: string): CnhDoCondutor {
  const cnh = comoMapa(dados)
  const liberacao = comoMapa(cnh.liberacao)
  const motivo = texto(liberacao.motivo, MAXIMO_DO_MOTIVO)
  const categorias = texto(cnh.categorias, 20)
  return {
    id: uid,
    nome: texto(cnh.nome, 120),
    numero: soDigitos(texto(cnh.numero, 40)).slice(0, 11),
    categorias: CATEGORIAS_DA_CNH.filter(letra => categorias.includes(letra)).join(''),
    validade: ehDiaIso(cnh.validade) ? cnh.validade : '',
    liberacao:
      motivo.trim().length >= MINIMO_DO_MOTIVO_DA_LIBERACAO && ehDiaIso(liberacao.ate)
        ? {
            porUid: texto(liberacao.porUid, 128),
            porNome: texto(liberacao.porNome, 120),
            motivo,
            ate: liberacao.ate,
            em: texto(liberacao.em, 40),
          }
        : null,
    atualizadoPorUid: texto(cnh.atualizadoPorUid, 128),
    atualizadoPorNome: texto(cnh.atualizadoPorNome, 120),
    atualizadoEm: texto(cnh.atualizadoEm, 40),
  }
}

/**
 * 'trava' comes only from `barrar`, when no release holds. conferirEntrada turns it into an
 * impediment or a point to look at, and uses `liberada` to show that a release was needed.
 */
export interface VeredictoDaCnh {
  nivel: 'ok' | 'aviso' | 'trava'
  motivo: '' | 'sem-cnh' | 'cnh-categoria' | 'cnh-vencida' | 'vencida-tolerancia' | 'vence-logo'
  /** Só passou porque o Administrador a liberou. */
  liberada: boolean
  porque: string
  passoAPasso: string
}

/**
 * Base of the verdicts that spread it: they keep `liberada` false unless they set it.
 */
const EM_DIA: VeredictoDaCnh = { nivel: 'ok', motivo: '', liberada: false, porque: '', passoAPasso: '' }
const SE_NAO_DA_PARA_ESPERAR =
  'Se não dá para esperar, o Administrador libera esta pessoa por alguns dias em Frota → Condutores.'

/**
 * The category written on the vehicle wins; only an empty one falls back to the type.
 */
const categoriaPedida = (tipo: TipoDeVeiculo, doVeiculo: string): string => doVeiculo || (tipo === 'moto' ? 'A' : 'B')

/**
 * One sufficient letter is enough. "AD" covers B because D maps to "DCB"; "E" does not cover A,
 * since "EDCB" has no A. A letter outside the table covers nothing.
 */
export const cobreACategoria = (categorias: string, pedida: string): boolean =>
  [...categorias].some(letra => PERMITE[letra]?.includes(pedida))

export function travaDaCnh(
  cnh: CnhDoCondutor | null,
  tipo: TipoDeVeiculo,
  categoriaDoVeiculo: string,
  dia: string,
  avisoDias = 30,
): VeredictoDaCnh {
  // Positive while valid, 0 on the day it expires, negative afterwards: for 2026-05-10 seen on
  // 2026-06-10 it is -31.
  const dias = diasEntre(dia, cnh?.validade)
  if (!cnh?.categorias || dias === null)
    return {
      ...EM_DIA,
      nivel: 'aviso',
      motivo: 'sem-cnh',
      porque: 'A CNH desta pessoa ainda não está cadastrada na frota (número, categoria e validade).',
      passoAPasso: 'Quem cuida da frota cadastra a CNH em Frota → Condutores.',
    }
  // Both are ISO days, so comparing the strings follows the calendar. The last day of the release
  // still counts.
  const liberada = !!cnh.liberacao && cnh.liberacao.ate >= dia
  // The only path on which a release matters. The verdicts built outside it are warnings already,
  // so they leave `liberada` false even when a release exists.
  const barrar = (motivo: VeredictoDaCnh['motivo'], porque: string, passo: string): VeredictoDaCnh => ({
    nivel: liberada ? 'aviso' : 'trava',
    motivo,
    liberada,
    porque,
    passoAPasso: `${passo} ${SE_NAO_DA_PARA_ESPERAR}`,
  })
  const pedida = categoriaPedida(tipo, categoriaDoVeiculo)
  if (!cobreACategoria(cnh.categorias, pedida))
    return barrar(
      'cnh-categoria',
      `Este veículo pede CNH categoria ${pedida} e a de ${cnh.nome || 'quem retira'} é ${cnh.categorias}. Dirigir com categoria diferente é infração gravíssima, e a empresa que entrega o carro leva a mesma multa (CTB arts. 162, 163 e 164).`,
      'Escolha outro carro desta categoria ou outra pessoa habilitada. Se a CNH já mudou de categoria, atualize o cadastro.',
    )
  const data = diaBr(cnh.validade)
  // Strictly less: -30 still falls in the tolerance below, -31 blocks.
  if (dias < -TOLERANCIA)
    return barrar(
      'cnh-vencida',
      `A CNH de ${cnh.nome || 'quem retira'} venceu em ${data} (há ${-dias} dias). Passados 30 dias, dirigir é infração gravíssima, e a empresa que entrega o carro leva a mesma multa (CTB arts. 162, V, 163 e 164).`,
      'A pessoa renova a CNH no Detran; quem cuida da frota atualiza a validade em Frota → Condutores.',
    )
  if (dias < 0) {
    // Counts the days until the block starts. At -30 it gives 1, because tomorrow is -31; at -1 it
    // gives 30.
    const restam = TOLERANCIA + dias + 1
    return {
      ...EM_DIA,
      nivel: 'aviso',
      motivo: 'vencida-tolerancia',
      porque: `A CNH venceu em ${data}: ainda dentro dos 30 dias que a lei tolera — ${restam === 1 ? 'falta 1 dia' : `faltam ${restam} dias`} para a retirada travar.`,
      passoAPasso: 'Renove a CNH e atualize a validade em Frota → Condutores.',
    }
  }
  // Here `dias` is 0 or more, and the limit is included: with the default, 30 days left still
  // warns and 31 does not.
  if (dias <= avisoDias)
    return {
      ...EM_DIA,
      nivel: 'aviso',
      motivo: 'vence-logo',
      porque: `A CNH vence em ${dias} ${dias === 1 ? 'dia' : 'dias'} (${data}).`,
      passoAPasso: 'Renove antes de vencer e atualize a validade em Frota → Condutores.',
    }
  return EM_DIA
}

/**
 * Returns the problems in a fixed order, and an empty list when the release may be given. The
 * three date checks exclude one another, so at most two messages come out. Today is accepted as
 * the last day.
 */
export function pendenciasDaLiberacaoDaCnh(motivo: unknown, ate: unknown, dia: string): string[] {
  const dias = diasEntre(dia, ate)
  const pendencias = [
    texto(motivo, MAXIMO_DO_MOTIVO).trim().length < MINIMO_DO_MOTIVO_DA_LIBERACAO &&
      'Escreva o motivo da liberação (pelo menos 10 letras): ele fica gravado com o seu nome.',
    dias === null && 'Diga até quando a liberação vale.',
    dias !== null && dias < 0 && 'A data final já passou.',
    dias !== null &&
      dias > MAXIMO_DE_DIAS_DA_LIBERACAO &&
      `A liberação vale no máximo ${MAXIMO_DE_DIAS_DA_LIBERACAO} dias — é para o caso de hoje, não para desligar a trava.`,
  ]
  return pendencias.filter(pendencia => pendencia !== false)
}
