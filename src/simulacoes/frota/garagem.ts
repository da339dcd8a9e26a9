import { noServidor } from '@nuvem/cliente/funcoes'
import { type DadosDoAbastecimento, montarAbastecimento } from '@/frota/abastecer/abastecimento'
import { conclusaoDaManutencao, montarManutencao } from '@/frota/consertar/manutencao'
import { conferirEntrada } from '@/frota/regras/entradaDaVistoria'
import { lerEstadoConhecido } from '@/frota/regras/estadoConhecido'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import type { ParteId } from '@/frota/regras/partesDoVeiculo'
import { aprovacaoDaVistoria, montarVistoria } from '@/frota/regras/registroDaVistoria'
import { lerConfigDaFrota, lerVeiculo } from '@/frota/regras/veiculo'
import { completarVistoria, lerVistoria, vistoriaEmBranco } from '@/frota/regras/vistoria'
import type { Motorista } from '@/frota/tipos'
import { escolherVeiculoDaVistoria, mudarParte } from '@/frota/vistoriar/preencher'
import type { Vida } from '../paraTestes'

/* Quem vistoria no telefone, abastece, e manda à oficina: escreve o que vê, nos formulários que o telefone lhe dá. */

export interface OQueSeVe {
  km: number
  /** As partes com avaria, à vista de quem olha. */
  avarias: ReadonlySet<ParteId>
}

const corrigirKm = noServidor<typeof import('@/frota/servidor/corrigirKmDoVeiculo.funcao')>('corrigirKmDoVeiculo')
const CONFIG = lerConfigDaFrota(null)
const ESCRITORIO = { uid: 'marta', nome: 'Marta' }

export function abrirGaragem({ casa }: Pick<Vida, 'casa'>) {
  const { banco, raiz, gravar } = casa
  let feitos = 0

  async function lerCarro(id: string) {
    const [veiculo, estado] = await Promise.all([
      banco.ler(`${raiz}/veiculos/${id}`),
      banco.ler(`${raiz}/frota_estados/${id}`),
    ])
    return { veiculo: lerVeiculo(veiculo, id), anterior: lerEstadoConhecido(estado, id)?.anterior ?? null }
  }

  /** O formulário já traz as avarias que se conheciam; quem o preenche marca as que vê e desmarca as que já não estão. */
  async function preencher(
    carroId: string,
    tipo: 'Retirada' | 'Devolução',
    quem: Motorista,
    { km, avarias }: OQueSeVe,
  ) {
    const carro = await lerCarro(carroId)
    const doModelo = { ...escolherVeiculoDaVistoria(vistoriaEmBranco(tipo), carro, CONFIG), tipo, km }
    let form = completarVistoria(doModelo, carro.anterior)
    for (const parte of form.partesPrevistas as ParteId[]) {
      const marcada = form.partes[parte]?.situacao === 'avaria'
      if (avarias.has(parte) && !marcada)
        form = mudarParte(form, parte, { situacao: 'avaria', avarias: ['amassado'], fotos: [`${parte}.jpg`] })
      if (!avarias.has(parte) && marcada) form = mudarParte(form, parte, { situacao: 'ok', observacao: '' })
    }
    const momento = { agoraISO: new Date().toISOString(), geo: null, assinatura: 'desenho' }
    return { carro, vistoria: montarVistoria(form, quem, momento) }
  }

  return {
    lerCarro,
    emUso: async (carroId: string) => estadoDoVeiculo((await lerCarro(carroId)).veiculo).estado === 'em-uso',

    /** Nulo quando o telefone não a deixa registrar; senão, o que falta para ela chegar. */
    async vistoriar(
      carroId: string,
      tipo: 'Retirada' | 'Devolução',
      quem: Motorista,
      visto: OQueSeVe,
      comSinal: boolean,
    ) {
      const { carro, vistoria } = await preencher(carroId, tipo, quem, visto)
      const id = `v${String(++feitos).padStart(5, '0')}`
      const chegar = () => gravar(`vistorias/${id}`, vistoria)
      if (comSinal && conferirEntrada(lerVistoria(vistoria, id), carro.veiculo, null).impedimentos.length) return null
      return { id, chegar }
    },

    /** O km digitado com um algarismo a mais: corrige-se no carro, se é o que ele mostra; senão, recusa-se a vistoria. */
    async acertarKm(
      veiculoId: string,
      vistoriaId: string,
      errado: number,
      certo: number,
    ): Promise<'corrigida' | 'recusada'> {
      const { veiculo } = await lerCarro(veiculoId)
      if (veiculo.kmAtual === errado) {
        await corrigirKm({ veiculoId, km: certo, motivo: 'Um algarismo a mais no painel' })
        await casa.servidor.gatilhos.esperar()
        return 'corrigida'
      }
      const decisao = { aprovada: false, motivo: 'O km está errado', agoraISO: new Date().toISOString() }
      await gravar(
        `vistorias/${vistoriaId}`,
        aprovacaoDaVistoria({ ...ESCRITORIO, ...decisao, geo: null, assinatura: null }),
      )
      return 'recusada'
    },

    /** `doBolso` recebe o id do abastecimento e responde o do pedido de reembolso. */
    async abastecer(
      veiculoId: string,
      quem: Motorista,
      { km, litros, valorCentavos }: Pick<DadosDoAbastecimento, 'km' | 'litros'> & { valorCentavos: number },
      doBolso: ((id: string) => Promise<string | null>) | null,
    ) {
      const id = `a${++feitos}`
      const pagamento = doBolso ? 'proprio' : 'cartao'
      const abastecimento = montarAbastecimento({
        ...{ veiculoId, placa: veiculoId, em: new Date().toISOString(), km, litros, valorCentavos, pagamento },
        ...{ combustivel: 'gasolina', tanqueCheio: true, fornecedor: 'Posto Sol', cupom: null, fotoPainel: null },
        ...{ fotoPainelOrigem: null, fotoPainelHash: null, assinado: false, geo: null },
        ...{ despesaCampoId: doBolso && (await doBolso(id)), motorista: quem, autor: quem },
      })
      await gravar(`abastecimentos/${id}`, abastecimento)
    },

    async mandarAOficina(veiculoId: string, km: number): Promise<string> {
      const id = `m${++feitos}`
      const pedido = { veiculoId, placa: veiculoId, categoria: 'lataria', descricao: 'Amassados', km } as const
      const resto = { em: '', preventiva: false, jaConcluida: false, servico: '', custoCentavos: null, kmSaida: null }
      const nova = montarManutencao({ ...pedido, ...resto, oficina: 'Funilaria' }, ESCRITORIO, new Date().toISOString())
      await gravar(`frota_manutencoes/${id}`, nova)
      return id
    },
    /** As avarias que a tela lista, marcadas as que se consertaram. */
    async darBaixa(
      id: string,
      veiculoId: string,
      km: number,
      custoCentavos: number,
      consertadas: ReadonlySet<ParteId>,
    ) {
      const { anterior } = await lerCarro(veiculoId)
      const partes = [...consertadas].filter(parte => anterior?.partes[parte])
      const conclusao = { servico: 'Funilaria', custoCentavos, kmSaida: km, oficina: 'Funilaria' }
      const baixa = conclusaoDaManutencao(conclusao, ESCRITORIO, new Date().toISOString())
      await gravar(`frota_manutencoes/${id}`, { ...baixa, partes })
    },
  }
}

export type Garagem = ReturnType<typeof abrirGaragem>
