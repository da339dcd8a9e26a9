import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import type { ParametrosDoDp } from '@/folha/parametros'
import { centavosInteiros } from '@/folha/tabelas/tabelaDoMes'
import { perfilEfetivo } from '../perfis/perfis'
import { diaDaCompetencia } from './cartoes'
import { custoDiaDaRota } from './cobrancas'
import { integracoesDaPessoa } from './integracoes'
import { ehNumero } from './regraDeDesconto'
import { type OrigemDoVt, registrosDe } from './valeTransporte'

const TRECHO_ILEGIVEL = 'Um trecho da rota está ilegível e ficou fora da conta — confira em Funcionários → Benefícios.'

function temTrechoIlegivel(trechos: unknown): boolean {
  return (
    Array.isArray(trechos) &&
    trechos.some(trecho => !ehNumero(trecho?.viagensDia) || !(trecho.tarifaId || ehNumero(trecho.tarifaCentavos)))
  )
}

/** Quanto custa um dia de condução: pela rota da pessoa; sem ela, pelo perfil de benefício. */
export function valeTransporteDoDia(
  ficha: Funcionario,
  config: ParametrosDoDp,
  competencia: Mes,
  baseLegal: BaseParaCalculo,
) {
  const trechos = registrosDe(ficha.valeTransporte?.trechos)
  const integracoes = trechos.length
    ? integracoesDaPessoa(config.integracoesVT ?? [], ficha, diaDaCompetencia(competencia), baseLegal)
    : null
  const daRota = integracoes ? custoDiaDaRota(trechos, config.tarifasVT ?? [], integracoes) : 0
  const centavos = daRota || centavosInteiros(perfilEfetivo(config.perfis, ficha, competencia)?.vtValorDiaCentavos)
  const semRota = centavos ? 'perfil' : 'nenhum'
  const origem: OrigemDoVt = daRota ? 'rota' : semRota
  return {
    centavos,
    temComposicao: daRota > 0,
    origem,
    integracoesNegadas: integracoes?.negadas ?? [],
    avisosIntegracao: [
      ...(integracoes?.avisos ?? []),
      ...(temTrechoIlegivel(ficha.valeTransporte?.trechos) ? [TRECHO_ILEGIVEL] : []),
    ],
  }
}
