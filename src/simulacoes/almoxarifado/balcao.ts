import { incluirNoCarrinho, linhaNova } from '@/almoxarifado/movimentar/carrinho'
import { documentoDoFormulario, errosDoDocumento } from '@/almoxarifado/movimentar/documentoDoFormulario'
import { aplicarKit } from '@/almoxarifado/requisitar/kits'
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { faltaEntregar } from '@/almoxarifado/saldos/requisicao'
import { chaveDaLinha } from '@/almoxarifado/saldos/saldo'
import type {
  CondicaoDaDevolucao,
  ContagemDoAlmoxarifado,
  DestinoDoAlmoxarifado,
  DocumentoParaGravar,
  ItemDoAlmoxarifado,
  RequisicaoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
  TamanhosDaPessoa,
  TipoDeMovimentoDoAlmoxarifado,
} from '@/almoxarifado/tiposDoMaterial'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Vida } from '../paraTestes'

/* Quem está ao balcão: escreve nos formulários o que lhe dizem, e aceita o que eles propõem. */

export interface Linha {
  itemId: string
  tamanho: string | null
  quantidade: number
  estado?: CondicaoDaDevolucao
  custoCentavos?: number
}

export interface Papel {
  tipo: TipoDeMovimentoDoAlmoxarifado
  localId: string
  localDestinoId?: string
  destino?: DestinoDoAlmoxarifado
  motivo?: string
  fornecedorId?: string
  notaFiscal?: string
  requisicaoId?: string
  linhas: readonly Linha[]
}

export function abrirBalcao({ casa }: Vida) {
  const { banco, raiz, ler, servidor } = casa
  let escritos = 0

  async function lerCadastro() {
    const [itens, saldos, tamanhos] = await Promise.all([
      ler<ItemDoAlmoxarifado>('almox_itens'),
      ler<SaldoDoAlmoxarifado>('almox_saldos'),
      ler<TamanhosDaPessoa>('almox_pessoas'),
    ])
    return { itensPorId: mapaPorId(itens), saldos: mapaPorId(saldos), tamanhosPorPessoa: mapaPorId(tamanhos) }
  }

  async function preencher({ tipo, linhas, requisicaoId, ...papel }: Papel): Promise<DocumentoParaGravar> {
    const cadastro = await lerCadastro()
    const contexto = { tipo, destino: papel.destino ?? null, hoje: hoje(), ...cadastro }
    const form = {
      ...{ localDestinoId: '', destino: null, motivo: '', observacao: '', fornecedorId: '', notaFiscal: '' },
      ...{ orientacaoPor: '', ...papel },
      linhas: linhas.map(({ itemId, tamanho, quantidade, ...mais }) => ({
        ...linhaNova(cadastro.itensPorId.get(itemId)!, tamanho, quantidade, contexto),
        ...mais,
      })),
    }
    const erro = Object.values(errosDoDocumento(tipo, form, cadastro)).find(Boolean)
    if (erro) throw new Error(`${tipo}: ${erro}`)
    return { ...documentoDoFormulario(tipo, form, `papel-${++escritos}`), ...(requisicaoId && { requisicaoId }) }
  }

  async function mandar(documento: DocumentoParaGravar) {
    const gravado = await chamarAlmoxarifado({ acao: 'documento', documento })
    await servidor.gatilhos.esperar()
    return gravado
  }

  const lerRequisicao = async (id: string) =>
    (await banco.ler<RequisicaoDoAlmoxarifado>(`${raiz}/almox_requisicoes/${id}`))!

  return {
    lerCadastro,
    mandar,
    escrever: async (papel: Papel) => mandar(await preencher(papel)),
    /** Sem sinal: fica no telefone, com a hora a que se fez. */
    escreverSemSinal: async (papel: Papel): Promise<DocumentoParaGravar> => ({
      ...(await preencher(papel)),
      quando: new Date().toISOString(),
    }),

    async estornar(documentoId: string) {
      const estorno = await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'Engano' })
      await servidor.gatilhos.esperar()
      return estorno
    },

    /** O tamanho que o formulário põe sozinho, quando se escolhe o item para esta pessoa. */
    async tamanhoProposto(itemId: string, destino: DestinoDoAlmoxarifado) {
      const cadastro = await lerCadastro()
      const contexto = { tipo: 'saida' as const, destino, hoje: hoje(), ...cadastro }
      return incluirNoCarrinho([], cadastro.itensPorId.get(itemId)!, null, contexto).linha.tamanho
    },

    /** Um supervisor pede o conjunto de sempre, e outra pessoa deixa sair o que há. Responde o que falta entregar. */
    async requisitar(
      funcionarioId: string,
      localId: string,
      kit: readonly Linha[],
      deixarSair: (linha: Linha) => number,
    ) {
      const { itensPorId, tamanhosPorPessoa } = await lerCadastro()
      const conjunto = { id: 'k', nome: 'Entrada', linhas: [...kit] }
      const { linhas } = aplicarKit(conjunto, [], itensPorId, tamanhosPorPessoa.get(funcionarioId))
      const pedidas = linhas.map(({ itemId, tamanho, quantidade }) => ({ itemId, tamanho, quantidade: quantidade! }))
      const { id } = await chamarAlmoxarifado({
        acao: 'requisicaoCriar',
        requisicao: {
          ...{ localId, destino: { tipo: 'pessoa', funcionarioId }, motivo: 'admissao', prioridade: 'normal' },
          ...{ precisaEm: null, observacao: null, linhas: pedidas },
        },
      })
      const aprovadas = pedidas.map(linha => ({ ...linha, quantidade: deixarSair(linha) }))
      const aprova = aprovadas.some(({ quantidade }) => quantidade)
      await chamarAlmoxarifado({
        ...{ acao: 'requisicaoDecidir', requisicaoId: id, decisao: aprova ? 'aprovar' : 'recusar' },
        ...(aprova ? { observacao: null, aprovadas } : { observacao: 'Não há na prateleira' }),
      })
      return { id, pedidas }
    },
    async porEntregar(requisicaoId: string): Promise<Linha[]> {
      const { estado, linhas } = await lerRequisicao(requisicaoId)
      if (estado !== 'aprovada' && estado !== 'parcial') return []
      return linhas.flatMap(linha => {
        const { itemId, tamanho } = linha
        const quantidade = faltaEntregar(linha)
        return quantidade > 0 ? { itemId, tamanho, quantidade } : []
      })
    },
    cancelarRequisicao: (requisicaoId: string) =>
      chamarAlmoxarifado({ acao: 'requisicaoCancelar', requisicaoId, motivo: 'Já não precisa' }),

    abrirContagem: (localId: string) =>
      chamarAlmoxarifado({ acao: 'contagemAbrir', localId, escopo: 'Todo o almoxarifado', itemIds: [] }),
    lerContagem: async (id: string) => (await banco.ler<ContagemDoAlmoxarifado>(`${raiz}/almox_contagens/${id}`))!,
    digitar: (contagemId: string, linhas: readonly { itemId: string; tamanho: string | null; contado: number }[]) =>
      chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, enviadoEm: Date.now(), linhas: [...linhas] }),
    async concluirContagem(contagemId: string): Promise<Map<string, number>> {
      const motivoDaPropriaContagem = 'Só eu estava'
      await chamarAlmoxarifado({ acao: 'contagemConcluir', contagemId, motivoDaPropriaContagem })
      const { linhas } = (await banco.ler<ContagemDoAlmoxarifado>(`${raiz}/almox_contagens/${contagemId}`))!
      return new Map(linhas.flatMap(linha => (linha.delta === undefined ? [] : [[chaveDaLinha(linha), linha.delta]])))
    },
  }
}

export type Balcao = ReturnType<typeof abrirBalcao>
