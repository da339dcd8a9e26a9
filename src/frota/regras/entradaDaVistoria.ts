import { paraMs } from '@/data/calendario/fuso'
import type { CnhDoCondutor, ResumoDaVistoria, Veiculo, Vistoria } from '../tipos'
import { travaDaCnh } from './cnh'
import { diaNoFusoDaFrota, naOrdemDoTempo, podeRegistrarVistoria } from './frota'
import { pendenciaDoKm } from './vistoria'

const resumoDaVistoria = ({
  id,
  em,
  tipo,
  km,
  motoristaNome,
  motoristaUid,
  funcionarioId,
}: Vistoria): ResumoDaVistoria => ({
  id,
  em,
  tipo,
  km: km ?? 0,
  motoristaNome,
  motoristaUid,
  ...(funcionarioId !== undefined && { funcionarioId }),
})

type ResumosDoVeiculo = Pick<Veiculo, 'kmAtual' | 'kmAtualEm' | 'ultimaVistoria' | 'ultimaMensal'>

const maisNova = (vistoria: Vistoria | undefined, guardada: ResumoDaVistoria | null): ResumoDaVistoria | null =>
  vistoria && (!guardada || naOrdemDoTempo(vistoria, guardada) >= 0) ? resumoDaVistoria(vistoria) : guardada

/**
 * O carro como estas vistorias o deixam. O resumo que o servidor guarda chega um momento depois delas, e o telefone sem
 * sinal ainda tem as suas por enviar. Uma retirada recusada continua com o carro na rua; o km dela é que não vale.
 */
export function comAsVistorias<V extends ResumosDoVeiculo>(veiculo: V, vistorias: readonly Vistoria[]): V {
  const emOrdem = vistorias.filter(({ em }) => em).sort(naOrdemDoTempo)
  const aceitas = emOrdem.filter(({ status }) => status !== 'Reprovada')
  const leitura = aceitas.findLast(({ km }) => km !== null)
  const leu = leitura && (paraMs(leitura.em) ?? 0) >= (paraMs(veiculo.kmAtualEm) ?? 0)
  return {
    ...veiculo,
    ...(leu && { kmAtual: leitura.km!, kmAtualEm: leitura.em }),
    ultimaVistoria: maisNova(
      emOrdem.findLast(({ tipo }) => tipo !== 'Mensal'),
      veiculo.ultimaVistoria,
    ),
    ultimaMensal: maisNova(
      aceitas.findLast(({ tipo }) => tipo === 'Mensal'),
      veiculo.ultimaMensal,
    ),
  }
}

export interface ConferenciaDaEntrada {
  /** O que não deixaria registrar a vistoria. */
  impedimentos: string[]
  /** O que passou assim mesmo, e alguém tem de ver. */
  paraVer: string[]
}

/** Uma liberação vale para uma vistoria, que a gasta: a que traz outra não passa por ela. */
export const usaALiberacao = (
  { liberacaoKm: trazida }: Pick<Vistoria, 'liberacaoKm'>,
  { liberacaoKm: dada }: Pick<Veiculo, 'liberacaoKm'>,
): boolean => !!trazida && !!dada && paraMs(trazida.em) === paraMs(dada.em)

/** `veiculo` é o carro como estava antes desta vistoria. */
export function conferirEntrada(vistoria: Vistoria, veiculo: Veiculo, cnh: CnhDoCondutor | null): ConferenciaDaEntrada {
  const { tipo, km, em, motoristaUid, funcionarioId } = vistoria
  const portao = podeRegistrarVistoria(tipo, veiculo, motoristaUid)
  const carteira =
    tipo === 'Retirada' ? travaDaCnh(cnh, veiculo.tipo, veiculo.categoriaCnh, diaNoFusoDaFrota(em)) : null
  const doKm = pendenciaDoKm(km, { veiculo, agoraIso: em, liberado: usaALiberacao(vistoria, veiculo) })
  const semCarteira = carteira?.nivel === 'trava' ? carteira.porque : ''
  // O telefone do posto não lê a carteira de quem o tem na mão, e não lhe saberia dizer o que falta.
  const noTelefoneDoPosto = funcionarioId !== undefined
  return {
    impedimentos: [portao.ok ? '' : portao.motivo, noTelefoneDoPosto ? '' : semCarteira, doKm].filter(Boolean),
    paraVer: [
      carteira?.liberada ? `Retirada liberada pelo Administrador. ${carteira.porque}` : '',
      noTelefoneDoPosto ? semCarteira : '',
    ].filter(Boolean),
  }
}

/**
 * A hora de uma vistoria que se faz agora. O relógio de um telefone pode estar atrasado, e quem recebe o carro das mãos de
 * outro tem de ficar depois dele: a devolução do outro fecharia a retirada de quem acaba de sair.
 */
export function horaDepoisDas(anteriores: readonly (string | undefined)[], agora: number): string {
  const ultima = Math.max(...anteriores.map(em => paraMs(em) ?? 0))
  return new Date(Math.max(agora, ultima + 1)).toISOString()
}
