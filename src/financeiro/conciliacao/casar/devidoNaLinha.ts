import type { Dia } from '@/data/calendario/dias'
import { diaBr, diaEMes, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, mesDaFolha, ORIGEM_DA_COMPLEMENTAR, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { devidoNoDia, podiaPagarSe, podiaPagarSeTarde } from '@/folha/pagamentos/devidoNoDia'
import { chaveDoPagamento, type Devido, ehPelaFolha, type OQueAFolhaDeve } from '@/folha/pagamentos/lerDevidos'
import { ORIGEM_DA_RESCISAO } from '@/folha/rescisao/rescisaoConfirmada'
import { ehCaixa } from '../../contas/tipos'
import { planoDeContasPadrao } from '../../plano/planoDeContas'
import { saldoAPagar } from '../../saldoDaDespesa'
import {
  donosDoDocumento,
  donosPeloNome,
  ehDinheiroDeOutro,
  type PorDocumento,
  pessoasDaLinha,
} from '../linhas/donoDoDocumento'
import { type ContasDaFolha, ehSalarioDaFolha, saoSalariosDeMuitos } from '../linhas/folha'
import { contaCitadaNoMemo, documentoDoMemo, naoVaiAUmaPessoa } from '../linhas/memo'
import type { FuncionarioDaLinha } from '../linhas/tipos'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import { carimbosDoTitulo } from './carimbos'
import { EM_VARIAS } from './contasJuntas'
import type { Recado } from './jaNosLivros'
import type { procuradorDeQuemRecebeu } from './quemRecebeu'
import { procuradorDeSaidas, type Saida } from './saidasDoBanco'
import { qualVoltou } from './salariosQueVoltam'
import { distanciaEmDias, JANELA_DE_DIAS, tituloCancelado } from './titulo'

export interface DevidoNoExtrato extends Devido {
  /** A folha dele tem contas, ainda que não estejam entre as que se leram. */
  lancado?: true
}

type DaFolha = DevidoNoExtrato & { oQue: OQueAFolhaDeve }

interface Resposta {
  contas: ContasDaFolha
  /** O que fazer, quando a linha não é uma parte de conta nenhuma. */
  recado: Recado | null
  /** Para dizer se o que falta pagar dessas contas não chega. */
  seNaoCouber: Recado | undefined
  /** Uma conta da folha de outro mês, ou a que se deve a outra pessoa. */
  ehDeOutro: (despesaId: string) => boolean
  /** Uma conta do mesmo valor, que o dinheiro devido por outro motivo também podia pagar: ninguém a aceita sem olhar. */
  ehIncerta: (despesaId: string) => boolean
  /** O que se diz em vez do recado, com uma conta dessas. */
  duvida?: Recado
  /** Só pode ser uma parte do que se devia a todos: o que tiver o valor da linha explica-a melhor. */
  emParte?: true
}

const QUE_E: Record<OQueAFolhaDeve, [inteiro: string, emParte: string]> = {
  adiantamento: ['É o adiantamento', 'Pode ser uma parte do adiantamento'],
  salario: ['É o salário', 'Pode ser uma parte do salário'],
  complementar: ['É a folha complementar', 'Pode ser uma parte da folha complementar'],
  ferias: ['São as férias', 'Pode ser uma parte das férias'],
  decimo: ['É o 13º', 'Pode ser uma parte do 13º'],
  rescisao: ['É a rescisão', 'Pode ser uma parte da rescisão'],
}

const DE_QUE: Record<OQueAFolhaDeve, string> = {
  adiantamento: 'desta folha',
  salario: 'desta folha',
  complementar: 'desta folha complementar',
  ferias: 'destas férias',
  decimo: 'deste 13º',
  rescisao: 'desta rescisão',
}

/** Como chama à conta das férias ou do 13º de todos quem a lança à mão. */
const DE_TODOS = /\bferias\b|\b13 ?([ºo°]|salario)|\bdecimo terceiro\b/

const categoriaPadrao = (qual: string) => planoDeContasPadrao.find(({ id }) => id === qual)!
const PROVISOES = categoriaPadrao(CATEGORIAS_DA_PONTE.provisoes)
const SALARIOS = categoriaPadrao(CATEGORIAS_DA_PONTE.salario)
const NENHUMA: ContasDaFolha = { chave: 'nenhuma', ids: new Set() }

/** O que se faz com o dinheiro que a folha do mês não tem como receber. */
function comoLancar({ oQue, nome, competencia }: DaFolha, emParte = false): Recado {
  const [mes, queE] = [mesBr(competencia), QUE_E[oQue][Number(emParte)]]
  const deQuem = `${queE} de ${nome}`
  if (oQue === 'ferias' || oQue === 'decimo')
    return { texto: `${deQuem}: crie a despesa em "${PROVISOES.nome}".`, categoriaId: PROVISOES.id }
  if (oQue === 'rescisao') return { texto: `${deQuem}: case a linha com as contas dela em ${EM_VARIAS}.` }
  if (oQue === 'adiantamento')
    return { texto: `${deQuem} de ${mes}: deixe esta linha para quando a folha for lançada.` }
  return {
    texto: `${queE} de ${mes}. A folha está fechada e ainda não foi lançada no Contas a Pagar: lance-a antes.`,
  }
}

const naoCabe = ({ oQue, nome, competencia }: DaFolha, emParte = false): Recado => ({
  texto: `${QUE_E[oQue][Number(emParte)]} de ${nome} de ${mesBr(competencia)}, e o que falta pagar dessa folha não chega a este valor: confira o que já se baixou nela e, se ela se fechou outra vez, lance-a de novo.`,
})

function jaRecebeu({ oQue, funcionarioId, nome, centavos }: DaFolha, em: Dia): Recado {
  const valor = `os ${formatarCentavos(centavos)} ${DE_QUE[oQue]} em ${diaBr(em)}`
  const recebeu = funcionarioId ? `${nome} já recebeu ${valor}` : `Já saíram ${valor}`
  return { texto: `${recebeu}: confira se não foi paga duas vezes.` }
}

const qualDiaria = ({ turno }: Devido) => `a diária de ${diaEMes(turno!.data)} no posto ${turno!.postoNome}`

const criarADiaria = (diaria: Devido): Recado => ({
  texto: `É ${qualDiaria(diaria)}: crie a despesa em "${SALARIOS.nome}", nesse posto.`,
  categoriaId: SALARIOS.id,
  postoId: diaria.turno!.postoId,
})

const tambemHaDiaria = (diaria: Devido): Recado => ({
  texto: `Também foi enviada para pagamento ${qualDiaria(diaria)}, do mesmo valor: confira qual delas é.`,
})

/** A rescisão e a folha complementar já nascem com as contas delas. */
const SO_DEPOIS_SE_LANCA: ReadonlySet<OQueAFolhaDeve> = new Set(['adiantamento', 'salario', 'ferias', 'decimo'])

const SEM_CADASTRO: PorDocumento = new Map()
const daPessoa = (funcionario: FuncionarioDaLinha) => ({
  memo: '',
  funcionario,
  documentoDigitos: funcionario.cpfDigitos,
})
const donoDe = (despesa: Despesa | undefined) => ({
  nome: despesa?.fornecedorNome,
  documento: despesa?.fornecedorDocumento,
})

/**
 * Há bancos que debitam os salários em vários montes, ou sem os que recusaram: o que se devia a muita gente nesse dia, e de que a linha
 * pode ser uma parte, do mais provável ao menos.
 */
export function devidosEmParte<D extends Devido>(
  devidos: readonly D[],
  { data, valorCentavos, memo }: Pick<LinhaPorExplicar, 'data' | 'valorCentavos' | 'memo'>,
): (D & { oQue: OQueAFolhaDeve })[] {
  if (valorCentavos >= 0 || !saoSalariosDeMuitos(memo)) return []
  const distancia = ({ em }: Devido) => distanciaEmDias(em, data)
  return devidos
    .filter(ehPelaFolha)
    .filter(um => um.pessoas && SO_DEPOIS_SE_LANCA.has(um.oQue))
    .filter(um => um.centavos > -valorCentavos && podiaPagarSe(um, data))
    .sort((a, b) => distancia(a) - distancia(b) || a.centavos - b.centavos)
}

const chaveDaDiaria = (funcionarioId: string | null, centavos: number) => `${funcionarioId}/${centavos}`

/**
 * Quem diz se uma saída é o que se devia a uma pessoa, ou a todas, naquele dia, e o que fazer com ela. A linha já traz quem a
 * recebeu, se se sabe.
 */
export function procuradorDoDevido(
  { despesas, devidos: todos = [], contas: daCasa = [], contaId, cadastrados, porResolver = [] }: Livros,
  quem: ReturnType<typeof procuradorDeQuemRecebeu>,
) {
  if (!todos.length) return () => null
  const temOutroBanco = daCasa.some(
    uma => uma.id !== contaId && uma.ativo !== false && !ehCaixa(uma) && uma.tipo !== 'cartao',
  )
  const devidos = todos.filter(ehPelaFolha)
  const devidosNoDia = devidoNoDia(devidos)
  const totais = devidos.filter(um => !um.funcionarioId)
  const juntos = new Map(totais.map(um => [chaveDoPagamento(um), um]))
  const salarios = despesas.filter(um => !tituloCancelado(um) && ehSalarioDaFolha(um))
  const idsDosSalarios = new Set(salarios.map(({ id }) => id))
  const feitasAMao = salarios.filter(({ origem, criadoPelaLinha }) => !origem && !criadoPelaLinha)
  const idsFeitosAMao = new Set(feitasAMao.map(({ id }) => id))
  const despesaDe = mapaPorId(despesas)
  const rescisoes = despesas.filter(um => um.origem === ORIGEM_DA_RESCISAO && saldoAPagar(um) > 0)
  const saidas = procuradorDeSaidas(despesas, quem)
  const diarias = agruparPor(
    todos.filter(um => !ehPelaFolha(um)).sort((a, b) => a.em.localeCompare(b.em)),
    ({ funcionarioId, centavos }) => chaveDaDiaria(funcionarioId, centavos),
  )
  const porFolha = new Map<string, ContasDaFolha>()

  function contasDe({ oQue, competencia, empresaId, em }: Devido): ContasDaFolha {
    const daComplementar = oQue === 'complementar'
    const doPagamento = em.slice(0, 7)
    const mesmoMes = (despesa: Despesa) => {
      const mes = mesDaFolha(despesa)
      // O custo de uma complementar é do mês em que ela se paga, e quem lança a folha à mão muitas vezes também a põe nele.
      if (daComplementar) return despesa.origem === ORIGEM_DA_COMPLEMENTAR && mes === doPagamento
      if (despesa.origem === ORIGEM_DA_COMPLEMENTAR || despesa.criadoPelaLinha) return false
      return mes === competencia || (oQue === 'salario' && !despesa.origem && mes === doPagamento)
    }
    const chave = [oQue, competencia, doPagamento, empresaId].join('/')
    if (!porFolha.has(chave)) {
      const contas = salarios.filter(um => mesmoMes(um) && passaNaEmpresa(um.empresaId, empresaId))
      porFolha.set(chave, { chave, ids: new Set(contas.map(({ id }) => id)) })
    }
    return porFolha.get(chave)!
  }

  /** As férias e o 13º não têm conta que a folha lance, mas alguém pode ter lançado os de todos antes de os pagar. */
  function contasDeTodos(devido: DaFolha): ContasDaFolha {
    const chave = chaveDoPagamento(devido)
    const deTodos = juntos.get(chave)?.centavos ?? devido.centavos
    // Quando só uma pessoa recebe, a conta de outra não a paga.
    if (devido.funcionarioId && deTodos === devido.centavos) return NENHUMA
    if (!porFolha.has(chave)) {
      const contas = feitasAMao.filter(
        um =>
          um.valorCentavos >= deTodos &&
          DE_TODOS.test(normalizarTexto(um.descricao)) &&
          distanciaEmDias(vencimentoDaDespesa(um) ?? '', devido.em) <= JANELA_DE_DIAS,
      )
      porFolha.set(chave, { chave, ids: new Set(contas.map(({ id }) => id)) })
    }
    return porFolha.get(chave)!
  }

  /** O acerto de quem sai são muitas vezes duas contas: se o que falta pagar delas é o valor da linha, é ela que as paga. */
  function contasDaRescisao(devido: DaFolha): Pick<Recado, 'juntas'> {
    const { funcionarioId, nome, outrosNomes = [], em, empresaId, centavos } = devido
    const doAcerto = (um: Despesa) =>
      funcionarioId
        ? [nome, ...outrosNomes].includes(um.fornecedorNome ?? '')
        : um.dataVencimento === em && passaNaEmpresa(um.empresaId, empresaId)
    const contas = rescisoes.filter(doAcerto)
    return somaDe(contas, saldoAPagar) === centavos ? { juntas: contas.map(({ id }) => id) } : {}
  }

  /** O que o banco já levou deste dinheiro, para a pessoa ou no que foi de todos. */
  function jaSaiu(devido: DaFolha, funcionario: FuncionarioDaLinha | null | undefined): Saida[] {
    const dela = funcionario ? saidas.paraAPessoa(funcionario, devido.centavos) : []
    const deTodos = juntos.get(chaveDoPagamento(devido))
    const comTodos = deTodos ? saidas.paraNinguem(deTodos.centavos) : []
    const daFolha = [...dela, ...comTodos].filter(saida => saida.daFolha)
    // Um reembolso também pode ter o valor redondo do adiantamento; o de um salário, ou de umas férias, só eles o têm.
    const quais = devido.oQue === 'adiantamento' ? daFolha : [...new Set([...dela, ...daFolha])]
    return quais.filter(({ em: data }) => devidosNoDia({ ...devido, data }).some(um => um === devido))
  }

  const ehDeOutraPessoa = (id: string, funcionario: FuncionarioDaLinha | null | undefined) =>
    !!funcionario && ehDinheiroDeOutro(daPessoa(funcionario), donoDe(despesaDe.get(id)), SEM_CADASTRO)

  /** A diária de um posto que se mandou pagar, e que nenhuma linha do banco levou ainda. Cada linha leva a mais antiga. */
  function diariaDoPosto({ data, valorCentavos, funcionario }: LinhaPorExplicar): Devido | undefined {
    const pessoas = pessoasDaLinha(funcionario)
    const porPagar = pessoas.flatMap(({ id }) => diarias.get(chaveDaDiaria(id, -valorCentavos)) ?? [])
    if (!porPagar.length) return
    const jaPagas = pessoas.flatMap(uma => saidas.paraAPessoa(uma, -valorCentavos)).filter(saida => saida.daFolha)
    for (const { em } of jaPagas.sort((a, b) => a.em.localeCompare(b.em))) {
      const levada = porPagar.findIndex(um => podiaPagarSe(um, em))
      if (levada >= 0) porPagar.splice(levada, 1)
    }
    return porPagar.find(um => podiaPagarSe(um, data))
  }

  function pelaDiaria(linha: LinhaPorExplicar): Resposta | null {
    const diaria = diariaDoPosto(linha)
    if (!diaria) return null
    return {
      contas: NENHUMA,
      recado: criarADiaria(diaria),
      seNaoCouber: undefined,
      ehDeOutro: id => ehDeOutraPessoa(id, linha.funcionario),
      // A diária que alguém lançou à mão é ela própria.
      ehIncerta: id => !idsDosSalarios.has(id),
      duvida: tambemHaDiaria(diaria),
    }
  }

  const empresaDaConta = daCasa.find(({ id }) => id === contaId)?.empresaId
  const temOutraConta = temOutroBanco ? ' Se só mudou de conta, registre a transferência.' : ''

  /** Uma parte do que é de todos. Da folha já lançada, as contas dela é que o dizem. */
  function porPartes(linha: LinhaPorExplicar): Resposta | null {
    if (linha.funcionario || contaCitadaNoMemo(linha.memo, daCasa, contaId ?? undefined)) return null
    if (cadastrados && donosPeloNome(linha.memo, cadastrados).length) return null
    const podemSer = devidosEmParte(totais, linha)
    // De uma conta saem antes os salários da empresa dela.
    const daEmpresa = podemSer.filter(um => passaNaEmpresa(um.empresaId, empresaDaConta))
    const devido = (daEmpresa.length ? daEmpresa : podemSer).find(um => !jaSaiu(um, null).length)
    if (!devido) return null
    const daFolha = devido.oQue === 'adiantamento' || devido.oQue === 'salario'
    const contas = daFolha ? contasDe(devido) : contasDeTodos(devido)
    const porLancar = !contas.ids.size && !(daFolha && devido.lancado)
    const { texto, ...recado } = comoLancar(devido, true)
    return {
      contas,
      recado: porLancar ? { ...recado, texto: texto + temOutraConta } : null,
      seNaoCouber: naoCabe(devido, true),
      // Uma conta feita à mão pode ser esta mesma parte.
      ehDeOutro: id => idsDosSalarios.has(id) && !contas.ids.has(id) && !idsFeitosAMao.has(id),
      ehIncerta: () => false,
      emParte: true,
    }
  }

  const deUmSo = agruparPor(
    devidos.filter(um => um.funcionarioId && (um.oQue === 'salario' || um.oQue === 'adiantamento')),
    ({ centavos }) => centavos,
  )
  const porPagamento = agruparPor(
    devidos.filter(um => um.funcionarioId),
    chaveDoPagamento,
  )

  const deMuitos = porResolver.filter(um => um.valorCentavos < 0 && saoSalariosDeMuitos(um.memo))
  const iguaisPorResolver = agruparPor(
    porResolver.filter(um => !naoVaiAUmaPessoa(um.memo)),
    ({ valorCentavos }) => -valorCentavos,
  )

  /** O que o banco já levou do que se devia a todos: de uma vez, em montes, e a quem depois se pagou à parte. */
  function levadoComTodos(deTodos: DaFolha, { ids }: ContasDaFolha): number {
    const porCasar = deMuitos.filter(um => devidosEmParte([deTodos], um).length > 0)
    const deCadaUm = new Set(porPagamento.get(chaveDoPagamento(deTodos))?.map(um => um.centavos))
    const casadas = [...ids]
      .flatMap(id => carimbosDoTitulo(despesaDe.get(id)!))
      .filter(({ memo, em, rateio }) =>
        saoSalariosDeMuitos(memo)
          ? podiaPagarSe(deTodos, em)
          : podiaPagarSeTarde(deTodos, em) && deCadaUm.has(rateio?.totalCentavos ?? 0),
      )
    return somaDe(porCasar, um => -um.valorCentavos) + somaDe(casadas, um => um.rateio?.parteCentavos ?? 0)
  }

  /**
   * O banco levou os salários dos outros sem o de alguém, que se paga depois na conta que ele disser: a linha tem o valor dele, ao
   * centavo, e nada mais o pagou. Um adiantamento redondo, e o que se paga semanas depois, têm o valor de muita coisa: só se não faltou
   * mais nada, ou só o de outra pessoa.
   */
  function pagoAOutro(linha: LinhaPorExplicar): Resposta | null {
    const { data, valorCentavos, memo, funcionario } = linha
    const podemSer = deUmSo.get(-valorCentavos)?.filter(um => podiaPagarSeTarde(um, data)) ?? []
    if (!podemSer.length || funcionario || naoVaiAUmaPessoa(memo)) return null
    if (contaCitadaNoMemo(memo, daCasa, contaId ?? undefined)) return null
    if (cadastrados && donosDoDocumento(linha, cadastrados).length) return null
    // O de agora antes do que ficou para trás e, de várias empresas, o da que tem esta conta.
    const certeza = (um: Devido) =>
      2 * Number(podiaPagarSe(um, data)) + Number(passaNaEmpresa(um.empresaId, empresaDaConta))
    const pagamentos = [...agruparPor(podemSer, chaveDoPagamento).values()]
    pagamentos.sort(([a], [b]) => certeza(b!) - certeza(a!))
    for (const deles of pagamentos) {
      const resposta = semOsOutros(linha, deles)
      if (resposta) return resposta
    }
    return null
  }

  function semOsOutros({ data }: LinhaPorExplicar, podemSer: readonly DaFolha[]): Resposta | null {
    const [devido] = podemSer as [DaFolha]
    const deTodos = juntos.get(chaveDoPagamento(devido))
    if (!deTodos) return null
    const contas = contasDe(devido)
    const levado = levadoComTodos(deTodos, contas)
    const faltamOutros = deTodos.centavos - levado - devido.centavos
    const soEle = !faltamOutros || porPagamento.get(chaveDoPagamento(devido))?.some(um => um.centavos === faltamOutros)
    const eNoPrazo = devido.oQue === 'salario' && podiaPagarSe(devido, data)
    const soFaltaEle = somaDe([...contas.ids], id => saldoAPagar(despesaDe.get(id)!)) === devido.centavos
    const iguais = iguaisPorResolver.get(devido.centavos)?.length ?? 0
    const jaPago =
      iguais * devido.centavos > deTodos.centavos - levado ||
      iguaisPorResolver.has(deTodos.centavos) ||
      jaSaiu(devido, null).length > 0
    if (jaPago || !(soFaltaEle || (levado && (soEle || eNoPrazo)))) return null
    const qual = `Pode ser da folha ${mesBr(devido.competencia)}: ${qualVoltou(podemSer).oQue}, pago a outra pessoa`
    const oQueFazer = contas.ids.size
      ? `Case a linha com a conta da folha em ${EM_VARIAS}.`
      : 'Deixe esta linha para quando a folha for lançada.'
    return {
      contas,
      recado: { texto: `${qual}. ${oQueFazer}` },
      seNaoCouber: undefined,
      ehDeOutro: id => idsDosSalarios.has(id) && !contas.ids.has(id) && !idsFeitosAMao.has(id),
      ehIncerta: () => false,
      emParte: true,
    }
  }

  return (linha: LinhaPorExplicar): Resposta | null => {
    const { data, valorCentavos, memo, funcionario } = linha
    const pessoas = pessoasDaLinha(funcionario)
    const achados = (pessoas.length ? pessoas : [null]).flatMap(uma =>
      devidosNoDia({ data, centavos: -valorCentavos, funcionarioId: uma?.id }),
    )
    if (!achados.length) return pelaDiaria(linha) ?? porPartes(linha) ?? pagoAOutro(linha)
    // A linha que traz o documento de outro não é de todos, nem a que só passou o dinheiro à conta de onde eles recebem.
    if (!funcionario && (documentoDoMemo(memo) || contaCitadaNoMemo(memo, daCasa, contaId ?? undefined))) return null
    const talvezMudeDeConta = funcionario ? '' : temOutraConta
    const completo = (recado: Recado) => ({ ...recado, texto: recado.texto + talvezMudeDeConta })
    const responder = (contas: ContasDaFolha, recado: Recado | null, seNaoCouber?: Recado): Resposta => ({
      contas,
      recado: recado && completo(recado),
      seNaoCouber: seNaoCouber && completo(seNaoCouber),
      ehDeOutro: id => (idsDosSalarios.has(id) ? !contas.ids.has(id) : ehDeOutraPessoa(id, funcionario)),
      ehIncerta: () => false,
    })
    const jaSairam = [
      ...new Set(
        achados.flatMap(um =>
          jaSaiu(
            um,
            pessoas.find(({ id }) => id === um.funcionarioId),
          ),
        ),
      ),
    ]
    const devido = achados[jaSairam.length]
    if (!devido) return responder(NENHUMA, jaRecebeu(achados.at(-1)!, jaSairam.at(-1)!.em))
    if (devido.oQue === 'rescisao') return responder(NENHUMA, { ...comoLancar(devido), ...contasDaRescisao(devido) })
    if (devido.oQue === 'ferias' || devido.oQue === 'decimo') {
      const deTodos = contasDeTodos(devido)
      const resposta = responder(deTodos, deTodos.ids.size ? null : comoLancar(devido), comoLancar(devido))
      const temOValor = (id: string) => idsFeitosAMao.has(id) && despesaDe.get(id)!.valorCentavos === devido.centavos
      const ehDeOutro = (id: string) => (temOValor(id) ? ehDeOutraPessoa(id, funcionario) : resposta.ehDeOutro(id))
      return { ...resposta, ehDeOutro }
    }
    const contas = contasDe(devido)
    const ehIncerta = (id: string) => !!funcionario && !contas.ids.has(id)
    // Uma conta feita à mão na categoria dos salários pode ser só isso, e a folha estar por lançar.
    const lancada = devido.lancado || [...contas.ids].some(id => despesaDe.get(id)?.origem)
    if (contas.ids.size || lancada)
      return { ...responder(contas, null, lancada ? naoCabe(devido) : comoLancar(devido)), ehIncerta }
    return devido.oQue === 'complementar' ? null : { ...responder(contas, comoLancar(devido)), ehIncerta }
  }
}
