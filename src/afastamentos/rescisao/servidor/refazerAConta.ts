/*
 * Recalculates a termination on the server and holds the page's statement against the result. The
 * choices are taken out of the submitted input, the settlement and the statement are worked out
 * again from the records, and items and totals are compared. What comes back is the server's own
 * statement, frozen. The function reads no database: callers must read the records and the legal
 * base first.
 */
import type { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { PAGAMENTO_INVALIDO } from '@/folha/rescisao/rescisaoConfirmada'
import type { TermoDeRescisao } from '@/folha/rescisao/termo'
import {
  apurarAcerto,
  entradaDoAcerto,
  erroDoDiaDoAviso,
  escolhasDaEntrada,
  faltaNaRemuneracao,
  type LeituraDoAcerto,
} from '../apurarAcerto'
import { calcularRescisao } from '../calcularRescisao'
import type { origemDoDesligamento } from './origemDoDesligamento'

interface TermoEnviado {
  origem: z.output<typeof origemDoDesligamento>
  pagamentoEm?: string | null
  aceitoLiquidoCentavos?: number | null | undefined
}

/**
 * Makes one string of items and totals, so that `!==` can compare two statements. The order of the
 * items counts, and whatever else an item carries besides id, type and cents is ignored.
 */
const valoresDo = ({ verbas, ...totais }: Omit<TermoEnviado['origem'], 'calculo' | 'congeladoEm'>) =>
  JSON.stringify([
    verbas.map(({ id, tipo, centavos }) => [id, tipo, centavos]),
    [totais.proventosCentavos, totais.descontosCentavos, totais.liquidoCentavos],
  ])

const NAO_CONFERE = 'As contas do termo não conferem com as do servidor. Feche o acerto e abra-o de novo.'

/** Parte da conta está numa empresa que quem confirma não vê: no lugar dela, aceita o termo do servidor. */
export class TermoPorAceitar extends Error {
  override name = 'TermoPorAceitar'
  constructor(readonly termo: TermoDeRescisao) {
    super(NAO_CONFERE)
  }
}

/** Da página só valem as escolhas do DP: salário, médias, férias e 13º saem dos registros, e têm de dar o termo que ela mostrou. */
export function refazerAConta(
  pedido: TermoEnviado,
  leitura: LeituraDoAcerto,
  baseLegal: BaseParaCalculo,
  naoVeTudo = false,
) {
  const { origem: enviada, pagamentoEm } = pedido
  if (pagamentoEm && !ehDiaIso(pagamentoEm)) throw new RecusaDoEsocial(PAGAMENTO_INVALIDO)
  // The request's payment day overrides the one inside the calculation, even when it is undefined.
  // `vale` stays '0' only if escolhasDaEntrada returns no such key.
  const escolhas = { vale: '0', ...escolhasDaEntrada({ ...enviada.calculo, pagamentoEm }) }
  const saida = {
    func: noContratoDaSaida(leitura.registros.funcionarios[0]!, escolhas.desligamento),
    desligamento: escolhas.desligamento,
    hoje: hoje(),
  }
  const acerto = apurarAcerto(leitura, saida, baseLegal)
  const falta = faltaNaRemuneracao(acerto) ?? erroDoDiaDoAviso(acerto, escolhas)
  if (falta) throw new RecusaDoEsocial(falta)
  const { entrada: calculo } = entradaDoAcerto(acerto, escolhas)
  const termo = calcularRescisao(calculo, baseLegal)
  if (!termo.verbas.length) throw new RecusaDoEsocial(NAO_CONFERE)
  // Without naoVeTudo a mismatch is refused outright. With it, the mismatch passes only if the
  // accepted net equals the server's: for 1_000_00, an accepted 1_000_00 goes on, while null or
  // 999_99 throws the error that carries the server's statement to be accepted.
  if (valoresDo(termo) !== valoresDo(enviada) && !(naoVeTudo && termo.liquidoCentavos === pedido.aceitoLiquidoCentavos))
    throw naoVeTudo ? new TermoPorAceitar(termo) : new RecusaDoEsocial(NAO_CONFERE)
  const origem = termoDeRescisaoCongelado(termo, calculo, enviada.congeladoEm, { pagamentoEm })
  if (!origem) throw new RecusaDoEsocial(PAGAMENTO_INVALIDO)
  return { termo, origem, folgas: acerto.linha.apuracao.folgasTrabalhadas }
}
