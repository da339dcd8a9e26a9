import type { PapelBase } from '@/sessao/tipos'
import { blocosDoPainel, blocosVisiveis, porQueNaoAparece } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import { fundoDoLayout, layoutDaTv } from '../quadro/grade/gradeDaTv'
import type { ConfigDoPainel, PainelTv } from '../quadro/tipos'
import { modelosDeTv } from './modelosDeTv'
import { normalizarLinhas, normalizarPaineisTv, novoPainelTv, telaVazia } from './paineisTv'

/** A televisão de uma tela só, de quem a montou antes de haver painéis. */
function painelDeUmaTela(config: ConfigDoPainel, papel: PapelBase | null): PainelTv {
  const { layout } = layoutDaTv(config, blocosDoPainel(config), blocosVisiveis({ config, papel, modo: 'tv' }))
  const linhas = normalizarLinhas(config.linhasTv ?? fundoDoLayout(layout))
  return { id: 'painel', nome: 'Painel', empresaId: '', telas: [{ ...telaVazia(), linhas, layout }] }
}

/** Os que o cliente montou ou, antes disso, os de partida; sem tirar o que este papel não vê. */
export function paineisGuardados(config: ConfigDoPainel | null, papel: PapelBase | null): PainelTv[] {
  const guardados = normalizarPaineisTv(config?.paineisTv)
  if (guardados) return guardados
  if (config?.layoutTvProprio) return [painelDeUmaTela(config, papel)]
  return novoPainelTv([], blocosVisiveis({ config, papel, modo: 'tv' }), modelosDeTv[0]!.id, '').paineis
}

/** Os painéis com os cartões que este papel vê: posto na parede, o cartão está ligado. */
export function paineisDoPapel(config: ConfigDoPainel | null, papel: PapelBase | null): PainelTv[] {
  const aparecem = new Set(blocosDoPainel(config).flatMap(bloco => (porQueNaoAparece(bloco, papel) ? [] : [bloco.id])))
  return paineisGuardados(config, papel).map(painel => ({
    ...painel,
    telas: painel.telas.map(tela => ({
      ...tela,
      layout: tela.layout.filter(({ id }) => aparecem.has(idDoCartao(id))),
    })),
  }))
}

/** Um endereço que já não é de painel nenhum mostra o primeiro, e a empresa dele. */
export const painelDoEndereco = (paineis: readonly PainelTv[], id: string | undefined): PainelTv | undefined =>
  paineis.find(painel => painel.id === id) ?? paineis[0]
