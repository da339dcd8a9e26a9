import type { z } from 'zod'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { RecusaDoEsocial } from '@/esocial/pendencia'
import {
  apurarAcerto,
  entradaDoAcerto,
  escolhasDaEntrada,
  faltaNaRemuneracao,
  type LeituraDoAcerto,
} from '../apurarAcerto'
import { calcularRescisao } from '../calcularRescisao'
import { noContratoDaSaida } from '../noContratoDaSaida'
import { PAGAMENTO_INVALIDO } from '../rescisaoConfirmada'
import type { origemDoDesligamento } from './origemDoDesligamento'

interface TermoEnviado {
  origem: z.output<typeof origemDoDesligamento>
  pagamentoEm?: string | null
}

const valoresDo = ({ verbas, ...totais }: Omit<TermoEnviado['origem'], 'calculo' | 'congeladoEm'>) =>
  JSON.stringify([
    verbas.map(({ id, tipo, centavos }) => [id, tipo, centavos]),
    [totais.proventosCentavos, totais.descontosCentavos, totais.liquidoCentavos],
  ])

const NAO_CONFERE =
  'As contas do termo não conferem com as do servidor. Feche o acerto e abra-o de novo. Se a pessoa veio de uma empresa que você não vê, o acerto é de quem vê as duas.'

/** Da página só valem as escolhas do DP: salário, médias, férias e 13º saem dos registros, e têm de dar o termo que ela mostrou. */
export function refazerAConta(pedido: TermoEnviado, leitura: LeituraDoAcerto, baseLegal: BaseParaCalculo) {
  const { origem: enviada, pagamentoEm } = pedido
  if (pagamentoEm && !ehDiaIso(pagamentoEm)) throw new RecusaDoEsocial(PAGAMENTO_INVALIDO)
  const escolhas = { vale: '0', ...escolhasDaEntrada({ ...enviada.calculo, pagamentoEm }) }
  const saida = {
    func: noContratoDaSaida(leitura.registros.funcionarios[0]!, escolhas.desligamento),
    desligamento: escolhas.desligamento,
    hoje: hoje(),
  }
  const acerto = apurarAcerto(leitura, saida, baseLegal)
  const falta = faltaNaRemuneracao(acerto)
  if (falta) throw new RecusaDoEsocial(falta)
  const { entrada: calculo } = entradaDoAcerto(acerto, escolhas)
  const termo = calcularRescisao(calculo, baseLegal)
  if (!termo.verbas.length || valoresDo(termo) !== valoresDo(enviada)) throw new RecusaDoEsocial(NAO_CONFERE)
  const origem = termoDeRescisaoCongelado(termo, calculo, enviada.congeladoEm, { pagamentoEm })
  if (!origem) throw new RecusaDoEsocial(PAGAMENTO_INVALIDO)
  return { termo, origem }
}
