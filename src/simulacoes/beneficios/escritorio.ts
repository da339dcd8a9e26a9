import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { comDiasPorComprar } from '@/beneficios/central/lista/comDiasPorComprar'
import { conferirCadeia } from '@/beneficios/contaCorrente/cadeia'
import { APURACOES, type ApuracaoBeneficio } from '@/beneficios/contaCorrente/tipos'
import { PEDIDOS } from '@/beneficios/pedidos/blocos'
import { pedidoVivo } from '@/beneficios/pedidos/estados'
import { quemFicouFora } from '@/beneficios/pedidos/pedidoAvulso'
import { pedidosDoAmbiente } from '@/beneficios/pedidos/servidor/guarda'
import { lerBaseDoPedido } from '@/beneficios/pedidos/servidor/lerBaseDoPedido'
import type { AvisoDoPedido, CabecalhoDoPedido } from '@/beneficios/pedidos/tipos'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import { gravarParametros, type ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { type AcaoDaEscalaZerada, lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { idDoPeriodo } from '@/escalas/zerar/planoDeZerar'
import { comOPassadoDasTarifas, comOPassadoDosPerfis } from '@/folha/parametros/tela/desdeQuandoValem'
import { lerFicha, trocarSoODia } from '../escalaEPonto'
import { type Ato, type Casa, EMPRESA } from '../salarios/escritorio'
import type { Afastamento, Combinado } from './mundo'
import { PARTE_DA_REFEICAO } from './verdade'

/* Quem compra os vales: faz o que "Benefícios do mês", cada pedido e a "Conta corrente" propõem, e lê o que eles dizem. */

const montar =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoMontar.funcao')>('beneficioPedidoMontar')
const conferir =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoPrevia.funcao')>('beneficioPedidoPrevia')
const agir =
  noServidor<typeof import('@/beneficios/pedidos/servidor/beneficioPedidoAcao.funcao')>('beneficioPedidoAcao')
const apurarNoServidor =
  noServidor<typeof import('@/beneficios/contaCorrente/servidor/beneficioApurar.funcao')>('beneficioApurar')

const PERFIL = 'padrao'
const TARIFA = 'onibus'
const TREM = 'trem'
/** O que a operadora dos cartões cobra, em percentagem. */
export const TAXA = 3
const MOTIVO = 'Os dados mudaram desde então'

export const FORNECEDORAS = { VT: '', VR: 'flash' } as const
export type Vale = keyof typeof FORNECEDORAS
export const VALES: readonly Vale[] = ['VT', 'VR']

export async function abrirCompras(casa: Casa, sorte: Sorteio, { passagem, refeicao, trem, pessoas }: Combinado) {
  const { banco, raiz, ler, servidor } = casa
  const guardados = pedidosDoAmbiente(banco, AMBIENTE_DE_TESTE)
  /** Os avisos a que deu ciente. */
  const lidos: (AvisoDoPedido & { em: Dia })[] = []
  await casa.gravar('config/dp', {
    compras: { adminPreparaEAprovaBeneficio: true },
    perfis: [
      { id: PERFIL, nome: 'Padrão', vrValorDiaCentavos: refeicao[0]!.valor, vrCoparticipacaoPct: PARTE_DA_REFEICAO },
    ],
    taxasDasOperadorasVT: ['jae', 'riocard'].map(sistema => ({
      ...{ id: sistema, sistema, desde: '2020-01-01', pct: TAXA, condicao: '', fonte: '' },
    })),
    tarifasVT: [
      { id: TARIFA, nome: 'Ônibus', modo: 'onibus', sistema: 'jae', valorCentavos: passagem[0]!.valor },
      { id: TREM, nome: 'Trem', modo: 'trem', sistema: 'riocard', valorCentavos: trem[0]!.valor },
    ],
  })

  /** A aba Benefícios. */
  async function mudarFicha(id: string, mudanca: Partial<Funcionario>, desde?: Dia) {
    const aoAbrir = await lerFicha(casa, id)
    const valeTransporte = { ...aoAbrir.valeTransporte, ...mudanca.valeTransporte }
    const ficha = { ...mudanca, valeTransporte }
    const { falhas } = await gravarPartes({
      ...{ id, aoAbrir, ficha, desde: desde ? { beneficios: desde } : {}, lotacao: null, foto: null },
    })
    if (falhas.length) throw new Error(`${id}: ${JSON.stringify(falhas)}`)
  }
  const rota = (viagensDia: number, id: string) => ({
    trechos: [
      { id: 't', descricao: 'Ônibus', modo: 'onibus' as const, tarifaId: TARIFA, tarifaCentavos: 0, viagensDia },
      ...(pessoas.get(id)!.trem
        ? [{ id: 'r', descricao: 'Trem', modo: 'trem' as const, tarifaId: TREM, tarifaCentavos: 0, viagensDia: 2 }]
        : []),
    ],
  })
  const cartao = (numero: string, id: string) => ({
    cartoes: [
      ...(numero ? [{ id: 'c', operadora: 'jae' as const, numero }] : []),
      ...(pessoas.get(id)!.trem
        ? [{ id: 'd', operadora: 'riocard' as const, numero: `77${id.replace(/\D/g, '')}001122` }]
        : []),
    ],
  })

  const darVales = (id: string, desde?: Dia) => {
    const vales = {
      ...{ cpf: cpfDeExemplo(sorte), dataNasc: '1990-01-01' },
      ...{ usaVT: pessoas.get(id)!.querVale[0]!.valor, usaVR: true, usaVA: false, perfilBeneficioId: PERFIL },
      valeTransporte: {
        ...rota(pessoas.get(id)!.viagens[0]!.valor, id),
        ...cartao(pessoas.get(id)!.cartao[0]!.valor, id),
      },
    } as Partial<Funcionario>
    return mudarFicha(id, vales, desde)
  }

  /** "Parâmetros DP", com a resposta a "Desde quando valem?". */
  async function mudarValor(campo: 'passagem' | 'refeicao' | 'trem', valor: number, desde: Dia) {
    const guardados = (await banco.ler<ParametrosDoDp>(`${raiz}/config/dp`))!
    const perfis = guardados.perfis.map(perfil => ({ ...perfil, vrValorDiaCentavos: valor }))
    const tarifasVT = guardados.tarifasVT!.map(tarifa =>
      tarifa.id === (campo === 'trem' ? TREM : TARIFA) ? { ...tarifa, valorCentavos: valor } : tarifa,
    )
    const mudanca =
      campo !== 'refeicao'
        ? { tarifasVT: comOPassadoDasTarifas(guardados, { ...guardados, tarifasVT }, desde) }
        : { perfis: comOPassadoDosPerfis(guardados, { ...guardados, perfis }, desde) }
    await gravarParametros({ ...mudanca, valeDesde: desde }, guardados)
  }

  /** "Zerar a escala", sem data de volta; e, quando a pessoa volta, o último dia. */
  function afastar(id: string, { de, ate, sabe, sabeDaVolta }: Afastamento): Ato[] {
    const sim = () => Promise.resolve(true)
    const pedido = { inicio: de, motivo: 'inss-doenca' }
    const zerar: AcaoDaEscalaZerada = { acao: 'zerar', loteId: id, funcionarioIds: [id], pedido }
    return [
      { dia: sabe, fazer: () => lancarEscalaZerada(zerar, sim) },
      {
        dia: sabeDaVolta,
        fazer: () => lancarEscalaZerada({ acao: 'encerrar', periodoId: idDoPeriodo(id, id), fim: ate }, sim),
      },
    ]
  }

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
      await apurar(velha.competencia)
    }
  }

  async function apurar(competencia: Mes) {
    const { recusa, seguintes } = await apurarNoServidor({ competencia, empresaId: EMPRESA, gravar: true })
    if (recusa) throw new Error(`Apuração de ${competencia}: ${recusa}`)
    for (const seguinte of seguintes)
      await apurarNoServidor({ competencia: seguinte, empresaId: EMPRESA, gravar: true })
    await servidor.gatilhos.esperar()
  }

  async function aprovar(id: string) {
    const { travas, avisos } = await conferir({ pedidoId: id })
    if (travas.length) throw new Error(`${hoje()}, ${id}: ${travas.map(({ texto }) => texto).join(' ')}`)
    for (const aviso of avisos) lidos.push({ ...aviso, em: hoje() })
    if (avisos.length) await fazer(id, 'ciente', { avisos })
    await fazer(id, 'enviar-para-aprovacao')
    await fazer(id, 'aprovar')
  }

  async function comprar(competencia: Mes, pedido: object = {}) {
    await porEmDia()
    const feitos: string[] = []
    for (const beneficio of VALES) {
      const { ids } = await montar({
        ...{ chave: crypto.randomUUID(), competencia, beneficio, empresaId: EMPRESA },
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

  /** Os avisos de "Pedidos de benefício": quem trabalha no mês e não está em pedido nenhum dele. */
  async function quemFalta(competencia: Mes) {
    const pedidos = await ler<CabecalhoDoPedido>(PEDIDOS)
    const busca = { competencia, hoje: hoje(), pedidos, funcionarios: await ler<Funcionario>('funcionarios') }
    const base = await lerBaseDoPedido(banco, AMBIENTE_DE_TESTE, competencia)
    const { admitidos, comDias } = quemFicouFora(busca)
    return { admissao: admitidos, correcao: comDiasPorComprar(comDias, base, competencia) }
  }

  async function comprarDeQuemFalta(competencia: Mes) {
    for (const [motivo, pessoas] of Object.entries(await quemFalta(competencia))) {
      if (!pessoas.length) continue
      const primeira = pessoas.map(({ func }) => func.admissao!).sort()[0]!
      const de = primeira.startsWith(competencia) ? primeira : `${competencia}-01`
      const avulso = { motivo, de, ate: ultimoDiaDoMes(competencia) }
      await enviar(await comprar(competencia, { pessoasIds: pessoas.map(({ func }) => func.id), avulso }))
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

  const atos: Ato[] = [
    ...Object.entries({ passagem, refeicao, trem }).flatMap(([campo, fatos]) =>
      fatos.slice(1).map(({ desde, sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarValor(campo as 'passagem' | 'refeicao' | 'trem', valor, desde),
      })),
    ),
    ...[...pessoas].flatMap(([id, { viagens, querVale, cartao: cartoes, trocas, afastamento }]) => [
      ...(afastamento ? afastar(id, afastamento) : []),
      ...querVale.slice(1).map(({ desde, sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarFicha(id, { usaVT: valor }, desde),
      })),
      ...viagens.slice(1).map(({ desde, sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarFicha(id, { valeTransporte: rota(valor, id) } as Partial<Funcionario>, desde),
      })),
      ...cartoes.slice(1).map(({ sabe, valor }) => ({
        dia: sabe,
        fazer: () => mudarFicha(id, { valeTransporte: cartao(valor, id) } as Partial<Funcionario>),
      })),
      ...trocas.map(troca => ({ dia: troca.sabe, fazer: () => trocarSoODia(casa, id, troca) })),
    ]),
  ]
  return {
    atos,
    guardados,
    lidos,
    darVales,
    comprar,
    enviar,
    porEnviar,
    quemFalta,
    comprarDeQuemFalta,
    porEmDia,
    apurar,
  }
}
