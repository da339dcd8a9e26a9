import { type Filtro, MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import type { Cliente } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { fatiar } from '@/data/empresa/fatiar'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj, formatarCpf, limparDocumento } from '@/data/texto/documento'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { DIAS_ATE_PAGAR_DE_NOVO, devidoNoDia } from '@/folha/pagamentos/devidoNoDia'
import { ehPelaFolha, lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { buscarAoAlcance } from '@/folha/pagamentos/servidor/buscarAoAlcance'
import { comOutrosNomes } from '@/folha/pagamentos/servidor/comOutrosNomes'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { MovimentoDeCaixa, TipoDeMovimento } from '../../../caixa/tipos'
import type { ContaFinanceira, Transferencia } from '../../../contas/tipos'
import { contasQueAindaSeLancam } from '../../../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../../../recorrentes/tipos'
import { devidosEmParte } from '../../casar/devidoNaLinha'
import { avisoDoJaLancado, jaNosLivros } from '../../casar/jaNosLivros'
import { procuradorDeQuemRecebeu } from '../../casar/quemRecebeu'
import { RecusaDoJaLancado } from '../../casar/recusa'
import { dizQueVoltou } from '../../casar/salariosQueVoltam'
import type { LinhaNaMesa } from '../../casar/servidor/executarNaLinha'
import { dinheiroDoTermoSemEfeito, JANELA_DE_DIAS, MAIS_ENCARGOS } from '../../casar/titulo'
import { type Cadastro, comAsEmpresas, quemSeConhece } from '../donoDoDocumento'
import { JANELA_DA_FOLHA } from '../folha'
import { documentoDoMemo, nomeAparece, podeSerEmDinheiro } from '../memo'
import { podemSerAMesma } from '../transferenciaJaLancada'
import { lerContasDasFolhas } from './contasDasFolhas'
import { lerPorResolver, lerPorResolverNoutras } from './porResolver'

type Colecao = 'faturas' | 'despesas'

/** O que a pessoa alcança, e venceu ou se pagou em volta do dia da linha; e, destes, tudo o que ainda se deve. */
async function emVoltaDaLinha<T extends { id: string }>(
  mesa: LinhaNaMesa,
  colecao: Colecao,
  dias: number,
  deQuem: readonly Filtro[] = [],
) {
  const { t, raiz, linha, contexto } = mesa
  const noPeriodo = (campo: string, janela: number) =>
    t.buscar<T>(`${raiz}/${colecao}`, {
      filtros: [
        [campo, '>=', somarDias(linha.data, -janela)],
        [campo, '<=', somarDias(linha.data, janela)],
      ],
    })
  const ultimaBaixa = colecao === 'faturas' ? 'ultimoRecebimentoEm' : 'ultimoPagamentoEm'
  const lidos = await Promise.all([
    noPeriodo('dataVencimento', dias),
    noPeriodo('dataPagamento', dias),
    noPeriodo(ultimaBaixa, dias),
    ...deQuem.map(filtro => t.buscar<T>(`${raiz}/${colecao}`, { filtros: [filtro, ['status', '==', 'Emitida']] })),
  ])
  return [...mapaPorId(lidos.flat()).values()].filter(um =>
    estaAoAlcance(colecao, contexto.ator, { id: um.id, dados: { ...um } }),
  )
}

/**
 * O que se deve deste valor, ou de um que com os juros do atraso lá chega, ou a quem a linha nomeia pelo documento, ou se mandou
 * pagar nesses dias, vença quando vencer; e tudo o que só se pagou em parte.
 */
async function contasPorPagar({ t, raiz, linha, contexto }: LinhaNaMesa): Promise<Despesa[]> {
  if (linha.valorCentavos >= 0) return []
  const { digitos } = documentoDoMemo(linha.memo) ?? {}
  const saiu = -linha.valorCentavos
  const abertas = (...filtros: Filtro[]) =>
    t.buscar<Despesa>(`${raiz}/despesas`, { filtros: [['status', '==', 'Pendente'], ...filtros] })
  const lidas = await Promise.all([
    abertas(['valorCentavos', '>=', Math.floor(saiu * (1 - MAIS_ENCARGOS))], ['valorCentavos', '<=', saiu]),
    abertas(['ultimoPagamentoEm', '>', '']),
    abertas(
      ['remessa.dataPagamento', '>=', somarDias(linha.data, -JANELA_DE_DIAS)],
      ['remessa.dataPagamento', '<=', somarDias(linha.data, JANELA_DE_DIAS)],
    ),
    digitos ? abertas(['fornecedorDocumento', 'in', [digitos, formatarCpf(digitos), formatarCnpj(digitos)]]) : [],
  ])
  return lidas.flat().filter(um => estaAoAlcance('despesas', contexto.ator, { id: um.id, dados: { ...um } }))
}

/** A conta que se repete e o banco levou antes do mês dela: a rotina ainda a lançaria. */
async function contasPorLancar({ t, raiz, linha, dp, contexto }: LinhaNaMesa): Promise<Despesa[]> {
  if (linha.valorCentavos >= 0) return []
  const dia = hoje()
  const [contas, lancadas] = await Promise.all([
    t.buscar<ContaFixa>(`${raiz}/contas_fixas`),
    t.buscar<Despesa>(`${raiz}/despesas`, { filtros: [['competenciaFixa', '>=', dia.slice(0, 7)]] }),
  ])
  const aoAlcance = contas.filter(um => estaAoAlcance('contas_fixas', contexto.ator, { id: um.id, dados: { ...um } }))
  const { feriadosExtras } = dp
  return contasQueAindaSeLancam({ contas: aoAlcance, lancadas, hoje: dia, ate: linha.data, feriadosExtras })
}

/** O cliente que pagou, os que o têm por pagador, e os contratos de todos, que também o dizem. */
async function lerQuemPaga({ t, raiz }: LinhaNaMesa, clienteId: string) {
  const pagosPorEle: Filtro = ['cobranca.pagadorClienteId', '==', clienteId]
  const [clientes, comContrato] = await Promise.all([
    t.buscar<Cliente>(`${raiz}/clientes`, { filtros: [pagosPorEle] }),
    t.buscar<Contrato>(`${raiz}/contratos`, { filtros: [pagosPorEle] }),
  ])
  const ids = [...new Set([clienteId, ...clientes.map(({ id }) => id), ...comContrato.map(um => um.clienteId)])]
  const contratos = await t.buscar<Contrato>(`${raiz}/contratos`, { filtros: [['clienteId', 'in', ids]] })
  const deQuem: Filtro[] = [
    ['clienteId', 'in', ids],
    ['agrupamento.pagadorClienteId', '==', clienteId],
  ]
  return { deQuem, clientes, contratos }
}

/** De quem da casa é o CPF que cada linha traz. */
async function comQuemRecebeu<L extends { memo: string }>({ t, raiz }: LinhaNaMesa, linhas: readonly L[]) {
  const cpfDe = ({ memo }: L) => {
    const { tipo, digitos } = documentoDoMemo(memo) ?? {}
    return tipo === 'CPF' ? digitos : undefined
  }
  const cpfs = [...new Set(linhas.flatMap(um => cpfDe(um) ?? []))]
  const lidas = await Promise.all(
    fatiar(cpfs, MAXIMO_DE_VALORES / 2).map(fatia =>
      t.buscar<{ id: string; nome?: string; cpf: string }>(`${raiz}/funcionarios`, {
        filtros: [['cpf', 'in', fatia.flatMap(digitos => [digitos, formatarCpf(digitos)])]],
      }),
    ),
  )
  const fichaDe = new Map(lidas.flat().map(ficha => [limparDocumento(ficha.cpf), ficha]))
  return linhas.map(linha => {
    const cpfDigitos = cpfDe(linha)
    const ficha = cpfDigitos && fichaDe.get(cpfDigitos)
    return { ...linha, funcionario: ficha ? { id: ficha.id, nome: ficha.nome ?? '', cpfDigitos } : null }
  })
}

export async function lerCadastros({ t, raiz }: LinhaNaMesa) {
  const [clientes, casas, fornecedores] = await Promise.all([
    t.buscar<Cadastro>(`${raiz}/clientes`),
    t.buscar<Cadastro>(`${raiz}/eventos_clientes`),
    t.buscar<Cadastro>(`${raiz}/fornecedores`),
  ])
  return { clientes: [...casas, ...clientes], fornecedores }
}

/** O que se tirou de um caixa, ou lá se pôs, sem dizer o banco: só a linha o mostra, e parece uma venda, ou um gasto. */
async function avisoDoCaixa({ t, raiz, linha, dp, contexto }: LinhaNaMesa, contas: readonly ContaFinanceira[]) {
  const [entrou, valorCentavos] = [linha.valorCentavos > 0, Math.abs(linha.valorCentavos)]
  const tipos: TipoDeMovimento[] = entrou ? ['sangria'] : ['suprimento', 'abertura']
  const doValor = await t.buscar<MovimentoDeCaixa>(`${raiz}/caixa_movimentos`, {
    filtros: [['valorCentavos', '==', valorCentavos]],
  })
  const emDinheiro = podeSerEmDinheiro(linha.memo)
  const achado = doValor.find(
    um =>
      tipos.includes(um.tipo) &&
      (emDinheiro || nomeAparece(um.responsavel, linha.memo)) &&
      !um.transferenciaId &&
      podemSerAMesma(um.dia, linha.data, dp) &&
      estaAoAlcance('caixa_movimentos', contexto.ator, { id: um.id, dados: { ...um } }),
  )
  if (!achado) return null
  const caixa = contas.find(({ id }) => id === achado.contaId)?.apelido ?? 'um caixa'
  const [quanto, dia] = [formatarCentavos(valorCentavos), diaBr(achado.dia)]
  return entrou
    ? `Em ${dia} saíram ${quanto} de ${caixa}, sem se dizer para que conta. Se é este dinheiro, não é uma venda: ignore a linha.`
    : `Em ${dia} entraram ${quanto} em ${caixa}, sem se dizer de que conta. Se é este dinheiro, não é um gasto: ignore a linha.`
}

/** A conta de um termo que deixou de valer já não se oferece à linha: parecia um gasto como os outros. */
async function avisoDoTermoSemEfeito({ t, raiz, linha, contexto }: LinhaNaMesa) {
  if (linha.valorCentavos >= 0) return null
  const canceladas = await t.buscar<Despesa>(`${raiz}/despesas`, {
    filtros: [
      ['status', '==', 'Cancelada'],
      ['valorCentavos', '==', -linha.valorCentavos],
    ],
  })
  const achada = canceladas.find(
    um => um.termoSemEfeito && estaAoAlcance('despesas', contexto.ator, { id: um.id, dados: { ...um } }),
  )
  return achada ? dinheiroDoTermoSemEfeito(achada) : null
}

/** O que a tela oferece em vez de um lançamento novo também aqui se recusa, até alguém dizer que é outro dinheiro. */
export async function recusarOJaLancado(
  mesa: LinhaNaMesa,
  novo: { categoriaId?: string; postoId?: string; clienteId?: string },
): Promise<void> {
  const { t, raiz, linha, conta, dp, contexto } = mesa
  const { deQuem: devidas, ...quemPaga } = novo.clienteId ? await lerQuemPaga(mesa, novo.clienteId) : { deQuem: [] }
  const perto = await emVoltaDaLinha<Despesa>(mesa, 'despesas', JANELA_DA_FOLHA)
  const contas = await t.buscar<ContaFinanceira>(`${raiz}/contas_financeiras`)
  const transferencias = await t.buscar<Transferencia>(`${raiz}/transferencias`, {
    filtros: [
      ['em', '>=', somarDias(linha.data, -DIAS_ATE_PAGAR_DE_NOVO - JANELA_DE_DIAS)],
      ['em', '<=', somarDias(linha.data, JANELA_DE_DIAS)],
    ],
  })
  const [{ funcionario } = { funcionario: null }] = await comQuemRecebeu(mesa, [linha])
  const buscar = buscarAoAlcance(t, contexto.ator)
  const centavos = Math.abs(linha.valorCentavos)
  const desde = somarDias(linha.data, -DIAS_ATE_PAGAR_DE_NOVO)
  const ateAqui = { de: desde, ate: linha.data }
  // Também para o documento de um estranho: há quem peça que se pague a outro o salário que voltou.
  const dela = await lerDevidos(buscar, ateAqui, funcionario?.id ?? { centavos })
  const saiuSalario =
    linha.valorCentavos < 0 && dela.some(um => um.funcionarioId && ehPelaFolha(um) && um.centavos === centavos)
  const podeSerSalario = saiuSalario || dizQueVoltou(linha.memo)
  const porResolver = podeSerSalario ? await comQuemRecebeu(mesa, await lerPorResolver(mesa, desde)) : []
  const porResolverNoutras = podeSerSalario ? await comQuemRecebeu(mesa, await lerPorResolverNoutras(mesa, contas)) : []
  const ondePassou = { contas, contaId: conta?.id, transferencias, porResolver, porResolverNoutras }
  // Para saber se o dela voltou com os de outros, ou se foi sem ele que o banco os levou, é preciso o de todos.
  const quaisDevidos = podeSerSalario ? await lerDevidos(buscar, ateAqui) : dela
  const devidos = await comOutrosNomes(t, contexto.ator.orgId, quaisDevidos)
  const { quemRecebeu } = procuradorDeQuemRecebeu(devidos)
  const funcionarioId = quemRecebeu({ ...linha, funcionario })?.id
  const exatos = devidoNoDia(devidos)({ data: linha.data, centavos, funcionarioId })
  const deAlguem = devidos.filter(um => um.funcionarioId && um.centavos === centavos)
  const daLinha = exatos.length ? exatos : [...devidosEmParte(devidos, linha), ...deAlguem]
  // O que voltou só se distingue do que um cliente pagou por ele o dever.
  const entrou = [linha, ...porResolver].some(um => um.valorCentavos === centavos)
  const faturas = entrou ? await emVoltaDaLinha<Fatura>(mesa, 'faturas', JANELA_DE_DIAS, devidas) : []
  const despesas = mapaPorId([
    ...perto,
    ...(await contasPorPagar(mesa)),
    ...(await lerContasDasFolhas(buscar, daLinha)),
  ])
  const porLancar = await contasPorLancar(mesa)
  const empresas = await t.buscar<Cadastro>(`${raiz}/empresas`)
  const avisar = ({ clientes, fornecedores }: Awaited<ReturnType<typeof lerCadastros>>) => {
    const perguntar = jaNosLivros({
      ...quemPaga,
      faturas,
      despesas: [...despesas.values()],
      ...ondePassou,
      devidos,
      fechadoAte: dp.fechadoAte,
      feriadosExtras: dp.feriadosExtras,
      porLancar,
      nomesDeClientes: new Map(clientes.map(({ id, nome }) => [id, nome])),
      cadastrados: comAsEmpresas(quemSeConhece(clientes, fornecedores), empresas),
    })
    return avisoDoJaLancado(perguntar({ ...linha, ...novo, funcionario }), { ...linha, ...novo })
  }
  // Saber de quem é o dinheiro só tira o que se diria dele: o cadastro lê-se quando há o que dizer.
  const aviso =
    (avisar({ clientes: [], fornecedores: [] }) && avisar(await lerCadastros(mesa))) ||
    (await avisoDoCaixa(mesa, contas)) ||
    (await avisoDoTermoSemEfeito(mesa))
  if (aviso) throw new RecusaDoJaLancado(aviso)
}
