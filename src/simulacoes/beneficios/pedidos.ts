import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { comDiasPorComprar } from '@/beneficios/central/lista/comDiasPorComprar'
import { conferirCadeia } from '@/beneficios/contaCorrente/cadeia'
import { APURACOES, type ApuracaoBeneficio } from '@/beneficios/contaCorrente/tipos'
import { PEDIDOS } from '@/beneficios/pedidos/blocos'
import { pedidoPaga, pedidoVivo } from '@/beneficios/pedidos/estados'
import { quemFicouFora } from '@/beneficios/pedidos/pedidoAvulso'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import { lerBaseDoPedido } from '@/beneficios/pedidos/servidor/lerBaseDoPedido'
import type { AvisoDoPedido, CabecalhoDoPedido } from '@/beneficios/pedidos/tipos'
import { valorNoCartao } from '@/beneficios/pedidos/valorDaLinha'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { type Casa, EMPRESA } from '../salarios/escritorio'

/* Quem compra os vales: faz o que "Benefícios do mês", cada pedido e a "Conta corrente" propõem, e lê o que eles dizem. */

const montar =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoMontar.funcao')>('beneficioPedidoMontar')
const conferir =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoPrevia.funcao')>('beneficioPedidoPrevia')
const agir =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoAcao.funcao')>('beneficioPedidoAcao')
const apurarNoServidor =
  noServidor<typeof import('@/beneficios/contaCorrente/servidor/beneficioApurar.funcao')>('beneficioApurar')

const MOTIVO = 'Os dados mudaram desde então'

export const FORNECEDORAS = { VT: '', VR: 'flash' } as const
export type Vale = keyof typeof FORNECEDORAS
export const VALES: readonly Vale[] = ['VT', 'VR']

export function abrirPedidos(casa: Casa, empresas: readonly string[] = [EMPRESA]) {
  const { banco, ler, servidor } = casa
  const guardados = pedidosDoAmbiente(banco, AMBIENTE_DE_TESTE)
  /** Os avisos a que deu ciente. */
  const lidos: (AvisoDoPedido & { em: Dia })[] = []

  async function fazer(pedidoId: string, acao: string, dados: object = {}) {
    const { linhasVersao } = (await guardados.pedido(pedidoId))!
    const resposta = await agir({ pedidoId, linhasVersao, acao, ...dados } as never)
    if (!resposta.ok) throw new Error(`${hoje()}, ${pedidoId}, ${acao}: ${resposta.motivo}`)
    await servidor.gatilhos.esperar()
  }

  /** Refaz, por ordem, as apurações que a "Conta corrente" diz que mudaram. */
  async function porEmDia() {
    await casa.rotina('apuracoesQueMudaram')
    for (;;) {
      const apuracoes = await ler<ApuracaoBeneficio>(APURACOES)
      const estado = conferirCadeia(apuracoes, await guardados.pedidos([]))
      const velha = apuracoes.sort((a, b) => (a.competencia < b.competencia ? -1 : 1)).find(({ id }) => estado.get(id))
      if (!velha) return
      await apurarUma(velha.competencia, velha.empresaId)
    }
  }

  async function apurarUma(competencia: Mes, empresaId: string) {
    const { recusa, seguintes } = await apurarNoServidor({ competencia, empresaId, gravar: true })
    if (recusa) throw new Error(`Apuração de ${competencia}, ${empresaId}: ${recusa}`)
    for (const seguinte of seguintes) await apurarNoServidor({ competencia: seguinte, empresaId, gravar: true })
    await servidor.gatilhos.esperar()
  }

  async function apurar(competencia: Mes) {
    for (const empresaId of empresas) await apurarUma(competencia, empresaId)
  }

  async function aprovar(id: string) {
    const { travas, avisos } = await conferir({ pedidoId: id })
    if (travas.length) throw new Error(`${hoje()}, ${id}: ${travas.map(({ texto }) => texto).join(' ')}`)
    for (const aviso of avisos) lidos.push({ ...aviso, em: hoje() })
    if (avisos.length) await fazer(id, 'ciente', { avisos })
    await fazer(id, 'enviar-para-aprovacao')
    await fazer(id, 'aprovar')
  }

  async function comprarNuma(empresaId: string, competencia: Mes, pedido: object = {}) {
    await porEmDia()
    const feitos: string[] = []
    for (const beneficio of VALES) {
      const { ids } = await montar({
        ...{ chave: crypto.randomUUID(), competencia, beneficio, empresaId },
        ...{ operadora: FORNECEDORAS[beneficio], forma: 'pix', ...pedido },
      })
      for (const id of ids) {
        await fazer(id, 'congelar')
        await aprovar(id)
      }
      feitos.push(...ids)
    }
    return feitos
  }

  async function comprar(competencia: Mes) {
    const feitos: string[] = []
    for (const empresaId of empresas) feitos.push(...(await comprarNuma(empresaId, competencia)))
    return feitos
  }

  /** Os avisos de "Pedidos de benefício": quem trabalha no mês e não está em pedido nenhum dele. */
  async function quemFalta(competencia: Mes) {
    const pedidos = await ler<CabecalhoDoPedido>(PEDIDOS)
    const busca = { competencia, hoje: hoje(), pedidos, funcionarios: await ler<Funcionario>('funcionarios') }
    const base = await lerBaseDoPedido(banco, AMBIENTE_DE_TESTE, competencia)
    const { admitidos, comDias } = quemFicouFora(busca)
    return { admissao: admitidos, correcao: comDiasPorComprar(comDias, base, competencia) }
  }

  async function comprarDeQuemFalta(competencia: Mes) {
    for (const empresaId of empresas)
      for (const [motivo, todas] of Object.entries(await quemFalta(competencia))) {
        const pessoas = todas.flatMap(({ func }) => (func.empresaId === empresaId ? func : []))
        if (!pessoas.length) continue
        const primeira = pessoas.map(({ admissao }) => admissao!).sort()[0]!
        const de = primeira.startsWith(competencia) ? primeira : `${competencia}-01`
        const avulso = { motivo, de, ate: ultimoDiaDoMes(competencia) }
        await enviar(await comprarNuma(empresaId, competencia, { pessoasIds: pessoas.map(({ id }) => id), avulso }))
      }
  }

  /** Antes de o arquivo sair, o pedido diz o que mudou desde que se aprovou. */
  async function enviar(ids: readonly string[]) {
    for (const id of ids) {
      const { diferencas } = await conferir({ pedidoId: id })
      if (diferencas.length) {
        await fazer(id, 'reabrir', { motivo: MOTIVO })
        await fazer(id, 'congelar', { motivo: MOTIVO })
        await aprovar(id)
      }
      if (!(await guardados.pedido(id))!.totais.totalCentavos) {
        await fazer(id, 'encerrar')
        continue
      }
      await fazer(id, 'marcar-enviado', { numeroOperadora: id, formaPagamento: 'pix', vencimento: hoje() })
      await fazer(id, 'marcar-creditado', { dia: hoje() })
      await fazer(id, 'encerrar')
    }
  }

  const porEnviar = async (competencia: Mes) =>
    (await guardados.pedidos([['competencia', '==', competencia]])).flatMap(pedido =>
      pedidoVivo(pedido) && pedido.estado !== 'encerrado' ? pedido.id : [],
    )

  /** O que entrou no cartão de cada pessoa, do começo até um mês. */
  async function carregado(vale: Vale, ate: Mes) {
    const total = new Map<string, number>()
    for (const pedido of await guardados.pedidos([['competencia', '<=', ate]])) {
      if (pedido.beneficio !== vale || !pedidoPaga(pedido)) continue
      for (const linha of (await guardados.linhas(pedido))!.linhas)
        total.set(linha.funcionarioId, (total.get(linha.funcionarioId) ?? 0) + valorNoCartao(linha))
    }
    return total
  }

  return { guardados, lidos, comprar, enviar, porEnviar, quemFalta, comprarDeQuemFalta, porEmDia, apurar, carregado }
}
