import type { Funcionario, MudancaDoVale, TrechoDeVt, ValeTransporteDaFicha } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import { descricaoDaRota, type RotaNaOrdem } from '../rotaTransporte'
import { registrarMudancaDoVale } from '../valeTransporte'

type QuemMudou = Omit<MudancaDoVale, 'resumo'> & { emMassa?: boolean }

const mudanca = ({ emMassa, ...quem }: QuemMudou, feito: string, detalhe: string): MudancaDoVale =>
  emMassa
    ? { ...quem, porNome: `${quem.porNome} (em massa)`, resumo: `${feito} em massa${detalhe}` }
    : { ...quem, resumo: feito + detalhe }

export const ENDERECO_MINIMO = 8

export const enderecoDaPessoa = (
  ficha: Pick<Funcionario, 'logradouro' | 'numero' | 'bairro' | 'cidade' | 'uf'>,
): string =>
  [[ficha.logradouro, ficha.numero].filter(Boolean).join(', '), ficha.bairro, ficha.cidade, ficha.uf]
    .filter(Boolean)
    .join(' — ')

export const temCerca = ({ geo }: Pick<Posto, 'geo'>): boolean => !!geo && (geo.lat !== 0 || geo.lng !== 0)

export interface OndeVai {
  endereco: string
  posto: string
}

export interface PostoDeDestino extends OndeVai {
  postoId: string
}

/** Os trechos que alguém escreveu: da rota que já não servia, o traçado também cai. */
export const comTrechosAMao = (vale: ValeTransporteDaFicha, trechos: TrechoDeVt[]): ValeTransporteDaFicha => ({
  ...vale,
  trechos,
  ...(vale.rotaDesatualizada && {
    rotaResumo: null,
    rotaOrigem: null,
    rotaDestino: null,
    rotaDuracaoMin: null,
    rotaCalculadaEm: null,
    rotaDesatualizada: false,
  }),
})

/** A rota escolhida vira os trechos do vale, com as tarifas da tabela. */
export function aplicarRota(
  vale: ValeTransporteDaFicha,
  { rota, trechos }: Pick<RotaNaOrdem, 'rota' | 'trechos'>,
  { endereco, posto }: OndeVai,
  quem: QuemMudou,
): ValeTransporteDaFicha {
  const rotaResumo = descricaoDaRota(rota)
  return registrarMudancaDoVale(
    {
      ...vale,
      trechos,
      rotaResumo,
      rotaOrigem: endereco,
      rotaDestino: posto,
      rotaDuracaoMin: rota.duracaoMin,
      rotaCalculadaEm: quem.em,
      rotaDesatualizada: false,
      rotaProposta: null,
    },
    mudanca(quem, 'Rota traçada', `: ${rotaResumo}`),
  )
}

/** Os trechos de uma cobertura não se corrigem à mão: um sem tarifa pagaria menos sem que ninguém o visse. */
export const impedimentoDeGuardarARota = ({ semTarifa }: Pick<RotaNaOrdem, 'semTarifa'>) =>
  semTarifa > 0 && 'Esta rota tem trecho sem tarifa. Ponha a tarifa na tabela do DP e trace a rota de novo.'

/** A rota de quem cobre outro posto: paga os dias trabalhados lá, e a de todo dia continua a mesma. */
export const guardarRotaDoPosto = (
  vale: ValeTransporteDaFicha,
  { rota, trechos }: Pick<RotaNaOrdem, 'rota' | 'trechos'>,
  postoId: string,
  em: string,
): ValeTransporteDaFicha => ({
  ...vale,
  rotasPorPosto: [
    ...(vale.rotasPorPosto ?? []).filter(outra => outra.postoId !== postoId),
    { postoId, trechos, resumo: descricaoDaRota(rota), em },
  ],
})

/** A rota que o sistema propôs passa a ser a da pessoa. */
export function aprovarProposta(vale: ValeTransporteDaFicha, quem: QuemMudou): ValeTransporteDaFicha {
  const proposta = vale.rotaProposta
  if (!proposta) return vale
  const motivo = proposta.motivo === 'endereco-mudou' ? 'endereço mudou' : 'manual'
  return registrarMudancaDoVale(
    {
      ...vale,
      trechos: proposta.trechos,
      rotaResumo: proposta.resumo,
      rotaOrigem: proposta.origem,
      rotaDestino: proposta.destino,
      rotaDuracaoMin: proposta.duracaoMin,
      rotaCalculadaEm: proposta.em,
      rotaDesatualizada: false,
      rotaProposta: null,
    },
    mudanca(quem, 'Proposta aprovada', ` (${motivo}): ${proposta.resumo}`),
  )
}
