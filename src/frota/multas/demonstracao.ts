/*
 * Builds demonstration fines on top of the demonstration's own inspections and maintenance
 * records. Each case in `CASOS` is tied to an old, finished use of a car, with the infraction
 * placed inside it, so the driver lookup has a real use to find. Dates are counted from the given
 * day, which keeps the deadlines equally urgent whenever the data is generated.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO, paraMs } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { normalizarManutencao } from '../consertar/manutencao'
import { diaNoFusoDaFrota } from '../regras/frota'
import { lerVistoria } from '../regras/vistoria'
import type { MultaDeTransito, UsoDoVeiculo } from '../tipos'
import { montarUsos } from '../usos/usos'
import { type HistoriaDoCarro, montarMulta, quemDirigia } from './multa'

const QUEM_LANCA = { uid: QUEM_ENTRA.operacoes.uid, nome: QUEM_ENTRA.operacoes.nome }

type Infracao = [enquadramento: string, valorCentavos: number, pontos: number]
/**
 * Amounts are in centavos, with the separator marking the decimals: `130_16` is R$ 130,16. The
 * cases cycle through these three, so the fourth uses the first again.
 */
const INFRACOES: readonly Infracao[] = [
  ['Transitar em velocidade superior à máxima em até 20% (art. 218, I)', 130_16, 4],
  ['Estacionar em desacordo com a sinalização (art. 181, XVII)', 195_23, 5],
  ['Avançar o sinal vermelho do semáforo (art. 208)', 293_47, 7],
]

/** Uma multa em cada situação, da mais urgente para a que já se resolveu. */
const CASOS: readonly [prazoEmDias: number, mudanca: Partial<MultaDeTransito>][] = [
  [-2, {}],
  [3, {}],
  [20, {}],
  [15, { situacao: 'indicada', indicadaPorNome: QUEM_LANCA.nome }],
  [8, { situacao: 'nao-indicar', motivo: 'O carro estava a serviço da diretoria.' }],
  [10, { situacao: 'recorrida' }],
  [-20, { situacao: 'paga' }],
  [-10, { situacao: 'cancelada', motivo: 'A placa da notificação não era a nossa.' }],
]

/**
 * Needs both halves of the use, which `gerar` guarantees by filtering. From 08:00 to 12:00 gives
 * 10:00.
 */
const noMeioDoUso = ({ retirada, devolucao }: UsoDoVeiculo): string =>
  paraISO(((paraMs(retirada!.em) ?? 0) + (paraMs(devolucao!.em) ?? 0)) / 2)

function multaDoCaso(uso: UsoDoVeiculo, historia: HistoriaDoCarro, hoje: Dia, i: number): MultaDeTransito {
  const [prazo, mudanca] = CASOS[i]!
  const [enquadramento, valorCentavos, pontos] = INFRACOES[i % INFRACOES.length]!
  const infracaoEm = noMeioDoUso(uso)
  // Always before today and at least five days before the deadline: a deadline in 3 days gives 2
  // days ago, one in 20 days gives yesterday.
  const recebidaEm = somarDias(hoje, Math.min(-1, prazo - 5))
  const multa: MultaDeTransito = {
    id: `multa-${i}`,
    ...montarMulta(
      {
        veiculoId: uso.veiculoId,
        placa: uso.placa,
        auto: `E${4_100_250 + i * 37}`,
        orgao: 'Prefeitura do Rio',
        infracaoEm,
        local: 'Avenida Brasil, altura do 12.500',
        enquadramento,
        valorCentavos,
        pontos,
        recebidaEm,
        prazoIndicacao: somarDias(hoje, prazo),
      },
      QUEM_LANCA,
      `${recebidaEm}T14:00:00.000Z`,
    ),
  }
  const indicada = mudanca.situacao === 'indicada'
  // The driver comes from the same rule the screen uses, so the stored use agrees with the
  // history.
  const condutor = indicada ? quemDirigia(infracaoEm, historia, paraISO(`${hoje}T12:00`)).condutor : null
  return { ...multa, condutor, ...mudanca, ...(indicada && { indicadaEm: somarDias(hoje, -1) }) }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['frota', 'frota/consertar'],
  gerar(hoje, acervo) {
    const usos = montarUsos(
      acervo('vistorias').map(dados => lerVistoria(dados, dados.id)),
      [],
    )
    const manutencoes = acervo('frota_manutencoes').map(dados => normalizarManutencao(dados, dados.id))
    // The earliest notification arrives 25 days ago (deadline of -20, minus 5). Requiring a return
    // at least 27 days ago keeps the infraction before it.
    const antigos = usos.filter(
      ({ retirada, devolucao }) => retirada && devolucao && diaNoFusoDaFrota(devolucao.em) < somarDias(hoje, -26),
    )
    return CASOS.flatMap((_, i) => {
      // Steps of seven spread the cases over the uses. The last takes index 49, so with fewer than
      // 50 old uses some cases are left out.
      const uso = antigos[i * 7]
      if (!uso) return []
      const doCarro = ({ veiculoId }: { veiculoId: string }) => veiculoId === uso.veiculoId
      // `quemDirigia` does not compare vehicles, so other cars' uses would pass for candidates.
      const historia = { usos: usos.filter(doCarro), manutencoes: manutencoes.filter(doCarro) }
      return documento('frota_multas', multaDoCaso(uso, historia, hoje, i))
    })
  },
}
