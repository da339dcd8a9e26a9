import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { partesDasPessoas } from '@/data/trabalho/repartir'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import { PEDIDOS } from '../../pedidos/blocos'
import { pedidoVivo } from '../../pedidos/estados'
import { daEmpresa } from '../../pedidos/montar'
import { repartirBase } from '../../pedidos/partesDaBase'
import type { AvisoDoPedido, CabecalhoDoPedido, LinhaDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { abatimentosDoPedido, pedidosDoMesAnterior } from '../abatimentosDoPedido'
import { acertoParaOPedido, type ContasAntesDoPedido, ultimaApuracaoDoPedido } from '../acertoParaOPedido'
import {
  avisoDeAcertoDivergente,
  avisoDeFaltaApurar,
  avisoDeOutraPorRefazer,
  avisoDePontoNaoLido,
  avisoDeSemBatida,
} from '../avisosDoPedido'
import { chaveDaConta } from '../chaveDaConta'
import { contratosNoMes } from '../contratoDaConta'
import type { DiaDaFrequencia } from '../diasRealizados'
import { frequenciaDeQuemBate } from '../mesNaConta'
import {
  batidasReunidas,
  type ContaDaEmpresa,
  lerContaDaEmpresa,
  lerLinhas,
  lerPontoPorAbrir,
  percorrerOPonto,
} from './leituras'

interface Leitura {
  banco: Banco
  de: Banco | Transacao
  ambiente: string
  trabalhos: Trabalhos
}

interface DoPedido {
  /** Os pedidos do benefício, no mês dele e no anterior. */
  doBeneficio: readonly PedidoBeneficio[]
  /** O que ele compraria hoje. */
  linhas: readonly LinhaDoPedido[]
}

/** Sem o ponto o pedido ainda sai, e o fechamento acerta; com metade dele, só uns seriam descontados. */
async function seVierInteiro<T>(
  ler: () => Promise<T>,
): Promise<{ lido: T; falha: null } | { lido: null; falha: string }> {
  try {
    return { lido: await ler(), falha: null }
  } catch (erro) {
    if (!(erro instanceof ErroDaNuvem)) throw erro
    return { lido: null, falha: mensagemDeErro(erro, 'ler o ponto') }
  }
}

async function lerFrequencias(
  { banco, ambiente }: Leitura,
  base: BaseDoPedido,
  pessoas: readonly Funcionario[],
  mes: Mes,
) {
  const agora = new Date()
  const fichas = mapaPorId(pessoas)
  const frequencias = new Map<string, DiaDaFrequencia[] | undefined>()
  const pessoasIds = [...fichas.keys()]
  await percorrerOPonto(banco, ambiente, { mes, pessoasIds, fonte: batidasReunidas }, (id, ponto) =>
    frequencias.set(id, frequenciaDeQuemBate(base, ponto, fichas.get(id)!, mes, agora)),
  )
  return frequencias
}

function pessoasDoPedido(pedido: PedidoBeneficio, base: BaseDoPedido): Funcionario[] {
  const noPedido = new Set(pedido.pessoasIds)
  const daEmpresaDele = new Set(daEmpresa(base, pedido.empresaId, pedido.competencia).funcionarios)
  return base.funcionarios.filter(
    func => noPedido.has(func.id) || (pedido.recorte === 'todos' && daEmpresaDele.has(func)),
  )
}

async function lerOMesEmCurso(
  leitura: Leitura,
  pedido: PedidoBeneficio,
  pessoas: readonly Funcionario[],
  base: BaseDoPedido,
) {
  const { banco, ambiente, trabalhos } = leitura
  const mes = mesAnterior(pedido.competencia)
  const partes = trabalhos.partesPara(pessoas.length)
  if (partes < 2) return { frequencias: await seVierInteiro(() => lerFrequencias(leitura, base, pessoas, mes)) }
  return { mes, pessoas, partes, ponto: await seVierInteiro(() => lerPontoPorAbrir(banco, ambiente, mes)) }
}

const ultimoMesApurado = ({ cabecalhos }: Pick<ContaDaEmpresa, 'cabecalhos'>): Mes | null =>
  cabecalhos
    .map(({ competencia }) => competencia)
    .sort()
    .at(-1) ?? null

function antesDoPedido(empresaId: string, conta: ContaDaEmpresa): ContasAntesDoPedido {
  const { retrato, pedidos, ultima, estado, invalidas } = conta
  const porRefazer = ultima && (estado.get(ultima.id) || invalidas.get(ultima.id)) ? ultima : null
  return { empresaId, retrato, pedidos, porRefazer, apuradaAte: ultimoMesApurado(conta) }
}

/**
 * De quem passou por outras empresas, as contas de todas as que neste contrato lhe compraram o mesmo vale. São os pedidos que dizem por
 * onde passou: a ficha nada guarda de quem estava na empresa errada.
 */
async function lerAsOutrasEmpresas(
  { de, ambiente }: Leitura,
  pedido: PedidoBeneficio,
  pessoas: readonly Funcionario[],
  conta: ContaDaEmpresa,
): Promise<ReadonlyMap<string, ContasAntesDoPedido[]>> {
  const { competencia, empresaId, beneficio } = pedido
  const comprados = await de.buscar<CabecalhoDoPedido>(caminhoDaColecao(ambiente, PEDIDOS), {
    filtros: [
      ['pessoasIds', 'array-contains-any', pessoas.map(({ id }) => id)],
      ['beneficio', '==', beneficio],
      ['empresaId', '!=', empresaId],
    ],
  })
  const mesmoContrato = contratosNoMes(pessoas, competencia)
  const passouPor = new Map(pessoas.map(({ id }) => [id, new Set<string>()]))
  for (const outro of comprados)
    if (pedidoVivo(outro) && chaveDaConta(outro) === chaveDaConta(pedido))
      for (const id of outro.pessoasIds)
        if (mesmoContrato(id, outro.competencia)) passouPor.get(id)?.add(outro.empresaId)

  const contas = new Map<string, ContasAntesDoPedido>()
  for (const outra of new Set([...passouPor.values()].flatMap(empresas => [...empresas])))
    contas.set(outra, antesDoPedido(outra, await lerContaDaEmpresa(de, ambiente, { competencia, empresaId: outra })))
  const daqui = antesDoPedido(empresaId, conta)
  return new Map(
    [...passouPor].flatMap(([id, outras]) =>
      outras.size ? [[id, [daqui, ...Array.from(outras, outra => contas.get(outra)!)]]] : [],
    ),
  )
}

/** O que não depende do que o pedido compra: lê-se enquanto as outras linhas fazem a conta da compra. */
export async function lerParaAConta(leitura: Leitura, pedido: PedidoBeneficio, base: BaseDoPedido) {
  const conta = await lerContaDaEmpresa(leitura.de, leitura.ambiente, pedido)
  const pessoas = pessoasDoPedido(pedido, base)
  const empresasDe = await lerAsOutrasEmpresas(leitura, pedido, pessoas, conta)
  const retratoAte = ultimoMesApurado(conta)
  const jaApurado = !!retratoAte && retratoAte >= mesAnterior(pedido.competencia)
  const mesEmCurso = jaApurado ? null : await lerOMesEmCurso(leitura, pedido, pessoas, base)
  return { conta, empresasDe, retratoAte, mesEmCurso }
}

async function abatimentoDoMesEmCurso(
  leitura: Leitura,
  pedido: PedidoBeneficio,
  base: BaseDoPedido,
  doMes: Awaited<ReturnType<typeof lerOMesEmCurso>>,
  { doBeneficio: pedidos, linhas }: DoPedido,
) {
  const { banco, ambiente, trabalhos } = leitura
  const queCompraram = pedidosDoMesAnterior(pedido, pedidos)
  const linhasDe = await lerLinhas(
    banco,
    ambiente,
    pedidos.filter(({ id }) => queCompraram.includes(id)),
  )
  const emPreparo = { pedido, pedidos, linhasDe, base, ate: base.hoje }
  if (doMes.frequencias) {
    const { lido, falha } = doMes.frequencias
    return { falha, ...abatimentosDoPedido({ ...emPreparo, frequenciaDe: id => lido?.get(id) }) }
  }

  const abatimentos = abatimentosDoPedido(emPreparo)
  const { mes, pessoas, partes, ponto } = doMes
  const { lido, falha } = ponto
  if (lido) {
    const { repartir } = partesDasPessoas(pessoas, partes)
    const { periodo, guardadas } = lido.pontos
    const batidas = repartir(guardadas, ([id]) => id)
    const ajustes = repartir(lido.ajustes, ({ funcionarioId }) => funcionarioId)
    const comum = { mes, agoraMs: Date.now(), ate: base.hoje, contas: abatimentos.contas(linhas) }
    await trabalhos.fazerEmPartes<typeof import('./mesEmCurso.trabalho')>(
      'mesEmCurso',
      repartirBase(base, pessoas, partes).map((parte, i) => ({
        ...comum,
        parte,
        batidas: { periodo, guardadas: batidas[i]! },
        ajustes: ajustes[i]!,
      })),
      {
        ambiente,
        aoReceber(contados) {
          for (const [id, contado] of contados) abatimentos.aprender(id, contado)
        },
      },
    )
  }
  return { falha, ...abatimentos }
}

/** O que a conta corrente tem a dizer a um pedido em preparo. */
export async function contaNoPedido(
  leitura: Leitura,
  pedido: PedidoBeneficio,
  base: BaseDoPedido,
  { conta, empresasDe, retratoAte, mesEmCurso }: Awaited<ReturnType<typeof lerParaAConta>>,
  doPedido: DoPedido,
) {
  const { retrato, estado, pedidos } = conta
  const ultima = ultimaApuracaoDoPedido({ pedido, ...conta })
  const emCurso = mesAnterior(pedido.competencia)
  const deAntes = pedidos.filter(({ competencia }) => competencia < emCurso)
  const comOsDeAntes = { ...doPedido, doBeneficio: [...doPedido.doBeneficio, ...deAntes] }
  const abatimentos = mesEmCurso && (await abatimentoDoMesEmCurso(leitura, pedido, base, mesEmCurso, comOsDeAntes))
  return {
    acertoDe: acertoParaOPedido({
      pedido,
      pedidos,
      retratoAte,
      desatualizadas: estado,
      abatimentoDe: abatimentos?.de,
      mesmoContrato: contratosNoMes(base.funcionarios, pedido.competencia),
      apuracoes: retrato ? [retrato] : [],
      empresasDe: id => empresasDe.get(id),
    }),
    /** Por que nada do mês em curso saiu da linha de cada pessoa; só sabe das que passaram por `acertoDe`. */
    semAbatimento: (linhas: readonly LinhaDoPedido[]): Record<string, string> =>
      Object.fromEntries(
        linhas.flatMap(({ funcionarioId }) => {
          const porque = abatimentos?.porque(funcionarioId)
          return porque ? [[funcionarioId, porque]] : []
        }),
      ),
    travas: ultima?.trava ? [{ chave: 'apuracao', texto: ultima.trava }] : [],
    avisos: (deHoje: readonly LinhaDoPedido[], congeladas?: readonly LinhaDoPedido[]): AvisoDoPedido[] => [
      ...avisoDeFaltaApurar(ultima),
      ...avisoDeOutraPorRefazer(pedido, deHoje, empresasDe),
      ...(abatimentos?.avisos ?? []).map((texto, i) => ({ chave: `mes-corrente-leitura-${i}`, texto })),
      ...(abatimentos?.falha ? [avisoDePontoNaoLido(emCurso, abatimentos.falha, abatimentos.faltaDoPonto)] : []),
      ...(abatimentos ? avisoDeSemBatida(emCurso, congeladas ?? deHoje, abatimentos) : []),
      ...avisoDeAcertoDivergente(congeladas ?? [], deHoje),
    ],
  }
}
