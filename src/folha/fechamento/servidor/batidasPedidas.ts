import type { Banco } from '@nuvem/servidor/banco'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Colecoes } from '@/data/leituras/colecoes'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { primeirosNomes } from '../travasDoFechamento'

/** A batida que faltou, pedida pelo portal, é a que se digitaria: por responder, a folha descontaria o dia a quem o disse a tempo. */
export async function ressalvaDasBatidasPedidas(
  banco: Banco,
  ambiente: string,
  pessoas: readonly PessoaDaPrevia[],
): Promise<RessalvaDaFolha[]> {
  const abertos = await banco.buscar<Colecoes['portal_pedidos']>(`orgs/${ambiente}/portal_pedidos`, {
    filtros: [['aberto', '==', true]],
  })
  const pedidosDe = agruparPor(
    abertos.filter(({ tipo }) => tipo === 'ponto_esquecido'),
    ({ funcionarioId }) => funcionarioId,
  )
  const casos = pessoas.flatMap(({ func, apuracao }) => {
    const ditos = new Set(pedidosDe.get(func.id)?.map(({ dados }) => dados.dia))
    const incompletos = [...apuracao.diasDeFalta, ...apuracao.diasComBatidaFaltando]
    const dias = incompletos.filter(dia => ditos.has(dia)).sort()
    return dias.length ? `${func.nome} (${dias.map(diaEMes).join(', ')})` : []
  })
  if (!casos.length) return []
  const texto = `Com um pedido de batida por responder, num dia com falta ou com batida faltando: ${primeirosNomes(casos)}. Responda em “Pedidos do portal” antes de fechar.`
  return [{ chave: `batida-pedida:${casos.length}`, texto, quantos: casos.length }]
}
