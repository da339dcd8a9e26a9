import type { Alvo } from '@/almoxarifado/bens/acoes'
import { registrarEventoDoAtivo } from '@/almoxarifado/bens/registrarEvento'
import type { AcaoDaFicha } from '@/almoxarifado/patrimonio/ficha/acoesDaFicha'
import { formularioDaFicha, pedidoDeEvento } from '@/almoxarifado/patrimonio/ficha/pedidoDeEvento'
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { gravarDeTeste, type PedidoDeTeste } from '@/almoxarifado/servidor/paraTestes'
import type { Ativo } from '@/almoxarifado/tipos'
import { abrirGaragem } from '../frota/garagem'
import { type Atos, type Gemeo, MOTIVO, type Mundo } from './gemeos'

/* O que está na prateleira, e o que se leva. */

export function atosDoMaterial(mundo: Mundo): Atos {
  const garagem = abrirGaragem({ casa: mundo })
  const paraAna = ({ ana }: Gemeo) => ({ tipo: 'pessoa', funcionarioId: ana, nome: ana }) as const
  const uma = ({ camisa }: Gemeo) => [{ itemId: camisa, tamanho: null, quantidade: 1 }]
  const entrega = (gemeo: Gemeo): PedidoDeTeste => ({
    tipo: 'saida',
    destino: paraAna(gemeo),
    motivo: 'uso',
    linhas: uma(gemeo),
  })

  async function escrever(documento: PedidoDeTeste) {
    const { id: documentoId } = await gravarDeTeste(documento)
    return () => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: MOTIVO })
  }

  async function moverAChave({ chave }: Gemeo, como: AcaoDaFicha, pessoa: Alvo | null) {
    const ativo = await mundo.lerUm<Ativo>('ativos', chave)
    await registrarEventoDoAtivo(
      ativo,
      pedidoDeEvento(como, formularioDaFicha(como), { pessoa, posto: null }),
      mundo.marta,
    )
  }

  const vistoriar = async ({ carro }: Gemeo, tipo: 'Retirada' | 'Devolução') => {
    const vistoria = await garagem.vistoriar(carro, tipo, mundo.marta, { km: 50_000, avarias: new Set() }, true)
    if (!vistoria) throw new Error('O telefone não deixa registrar a vistoria.')
    await vistoria.chegar()
  }

  return {
    'entrada de material': {
      fazer: ({ marca, camisa }) =>
        escrever({
          tipo: 'entrada',
          fornecedorId: 'sol',
          notaFiscal: `outra ${marca}`,
          linhas: [{ itemId: camisa, tamanho: null, quantidade: 5, custoUnitarioCentavos: 160_00 }],
        }),
    },
    'entregar uma camisa, e estornar': {
      fazer: gemeo => escrever(entrega(gemeo)),
    },
    'entregar uma camisa, e ela voltar': {
      async fazer(gemeo) {
        await gravarDeTeste(entrega(gemeo))
        const linhas = uma(gemeo).map(linha => ({ ...linha, estado: 'bom' as const }))
        return () => gravarDeTeste({ tipo: 'devolucao', destino: paraAna(gemeo), linhas })
      },
    },
    'pedir material': {
      async fazer(gemeo) {
        const requisicao = {
          localId: 'central',
          destino: paraAna(gemeo),
          motivo: 'uso',
          prioridade: 'normal',
          linhas: uma(gemeo),
          precisaEm: null,
          observacao: null,
        } as const
        const { id: requisicaoId } = await chamarAlmoxarifado({ acao: 'requisicaoCriar', requisicao })
        await chamarAlmoxarifado({ acao: 'requisicaoDecidir', requisicaoId, decisao: 'aprovar', observacao: null })
        return () => chamarAlmoxarifado({ acao: 'requisicaoCancelar', requisicaoId, motivo: MOTIVO })
      },
    },
    'levar uma chave': {
      async fazer(gemeo) {
        await moverAChave(gemeo, 'entrega', { id: gemeo.ana, nome: gemeo.ana })
        return () => moverAChave(gemeo, 'devolucao', null)
      },
    },
    'levar um carro': {
      async fazer(gemeo) {
        await vistoriar(gemeo, 'Retirada')
        return () => vistoriar(gemeo, 'Devolução')
      },
    },
  }
}
