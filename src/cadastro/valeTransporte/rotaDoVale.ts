import { descricaoDaRota, type RotaNaOrdem } from '@/beneficios/transporte/rotaTransporte'
import { registrarMudancaDoVale } from '@/beneficios/transporte/valeTransporte'
import type { MudancaDoVale, ValeTransporteDaFicha } from '../tipos'

type QuemMudou = Omit<MudancaDoVale, 'resumo'>

export interface OndeVai {
  endereco: string
  posto: string
}

const ENDERECO: readonly string[] = ['cep', 'logradouro', 'numero', 'bairro', 'cidade', 'uf']

/** Quem mudou de casa precisa de outra rota: a guardada é da casa antiga. */
export const rotaFicaVelha = (camposMudados: readonly string[], vale: ValeTransporteDaFicha | undefined): boolean =>
  !!vale?.rotaResumo && !vale.rotaDesatualizada && camposMudados.some(campo => ENDERECO.includes(campo))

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
    { ...quem, resumo: `Rota traçada: ${rotaResumo}` },
  )
}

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
    { ...quem, resumo: `Proposta aprovada (${motivo}): ${proposta.resumo}` },
  )
}
