/*
 * Gathers, for one month, what the other companies of the same employer contribute to the picture
 * seen from this one: the credit expected from their notes, a closing sent by one of them, and the
 * latest eSocial totals. The Reinf and eSocial environments are found separately, since each has
 * its own configuration. Everything is read and nothing is written.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { raizDaInscricao } from '@/data/texto/documento'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { ultimosTotais } from '../../mes/totaisDoMes'
import type { AmbienteDoEvento, TotalizadorDoEsocial } from '../../tipos'
import { fechamentoDoMes } from '../conferencia'
import { COLECOES_DA_REINF, type EventoReinf, type MesDoCnpj } from '../tipos'
import { lerPrevia } from './lerPrevia'
import { ambienteDaReinf } from './mesa'

/** O ambiente do eSocial da empresa. A filial sem empregados não o liga, e a guia dela é a da matriz. */
async function ambienteDaGuia(mesa: MesaDoEsocial, ids: readonly string[]): Promise<AmbienteDoEvento | null> {
  // The order of the ids matters: the first company whose environment is not 'desligado' decides,
  // and null means none has it on.
  for (const id of ids) {
    const ambiente = await mesa.ambiente(id)
    if (ambiente !== 'desligado') return ambiente
  }
  return null
}

export async function lerDoCnpj(
  mesa: MesaDoEsocial,
  empresa: Empresa,
  perApur: Mes,
  baseLegal: BaseParaCalculo,
): Promise<MesDoCnpj> {
  // Searched by contribuinte and not by empresaId, so that a closing sent by any company sharing
  // the root of the CNPJ is found.
  const fechamentos = await mesa.buscar<EventoReinf>(
    COLECOES_DA_REINF.eventos,
    ['tipo', '==', 'R-2099'],
    ['perApur', '==', perApur],
    ['contribuinte', '==', raizDaInscricao(1, empresa.cnpj)],
    ['ambiente', '==', await ambienteDaReinf(mesa, empresa.id)],
  )
  const ids = await mesa.doEmpregador(empresa.id)
  const ambiente = await ambienteDaGuia(mesa, ids)
  // The totals may be recorded under any of the ids, so all of them are searched, in the single
  // environment found above.
  const totais = await mesa.buscar<TotalizadorDoEsocial>(
    COLECOES_DO_ESOCIAL.totalizadores,
    ['empresaId', 'in', ids],
    ['competencia', '==', perApur],
    ['codigo', 'in', ['S-5011', 'S-5012']],
    ['ambiente', '==', ambiente],
  )
  const { 'S-5011': s5011, 'S-5012': s5012 } = ultimosTotais(totais)
  let creditoPrevistoDosOutros = 0
  // This company is left out because the sum is only of the others. With a single id the loop does
  // not run and the credit is 0.
  for (const id of ids.filter(id => id !== empresa.id)) {
    const { eventos } = await lerPrevia(mesa.banco, mesa.orgId, await mesa.empresa(id), perApur, baseLegal)
    creditoPrevistoDosOutros += somaDe(eventos, ({ totais }) => totais.retencaoCentavos)
  }
  return {
    creditoPrevistoDosOutros,
    fechamentoDeOutro: fechamentoDoMes(
      fechamentos.filter(({ empresaId }) => empresaId !== empresa.id),
      perApur,
      empresa.id,
    ),
    s5011,
    s5012,
  }
}
