import { somar } from '@nuvem/comum/valores'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { hoje } from '../calendario/fuso'
import type { ResultadoDeEndereco } from '../endereco/endereco'
import type { ResultadoDaPosicao } from '../endereco/geocodeGoogle'
import { abrirGeocodificador } from './conectores/geocodificador'

const Entrada = z.union([
  z.object({ endereco: z.string().trim().min(1).max(500), numero: z.string().max(20).optional() }),
  z.object({ lat: z.number().min(-90).max(90), lng: z.number().min(-180).max(180) }),
])

/** Acha a posição de um endereço, ou o endereço de uma posição. Não achar nada é uma lista vazia, e não um erro. */
export default funcao({
  entrada: Entrada,
  quem: ator => temPapel(ator, ...EQUIPE, 'Cliente'),
  porPessoa: 300,
  async executar(
    pedido,
    { ator, ajustes, banco },
  ): Promise<{ resultados: ResultadoDeEndereco[] } | { resultados: ResultadoDaPosicao[] }> {
    const geocodificador = abrirGeocodificador(ajustes)
    const resposta =
      'lat' in pedido
        ? { resultados: await geocodificador.daPosicao(pedido.lat, pedido.lng) }
        : { resultados: await geocodificador.doEndereco(pedido.endereco, pedido.numero) }
    // O serviço cobra por consulta: a conta de cada cliente sai daqui.
    const mes = hoje().slice(0, 7)
    await banco.mesclar(`uso_geocodificador/${ator.orgId}_${mes}`, {
      orgId: ator.orgId,
      mes,
      consultas: somar(1),
    })
    return resposta
  },
})
