import { type Dia, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { diaNoMes, proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { parcelarDespesa } from '@/financeiro/pagar/lancar/parcelarDespesa'
import { MUNDO } from '../mundos'
import type { Vida } from '../paraTestes'
import type { Escritorio } from './escritorio'
import {
  AS_CONTAS,
  CONTAS,
  contaDe,
  DAS_DUAS,
  type EmpresaId,
  type Fornecedor,
  type Mundo,
  postosDe,
  textoDoBoleto,
  textoDoPix,
} from './mundo'
import type { Verdade } from './verdade'

/* As contas de fornecedores e de impostos, do dia em que se lançam ao dia em que o banco as leva; e o que só o extrato sabe. */

/** O que se paga todos os meses: o valor das estimadas só se sabe quando chega o boleto. */
const FIXAS: readonly [string, string, EmpresaId, string, number, number, { estimada?: true; postoId?: string }][] = [
  ['aluguel1', 'imob', 'e1', 'des-aluguel', 3500_00, 10, {}],
  ['aluguel2', 'imob', 'e2', 'des-aluguel', 2100_00, 10, {}],
  ['net', 'net', 'e1', 'des-utilidades', 349_90, 15, {}],
  ['contab1', 'contab', 'e1', 'des-contabil', 1800_00, 8, {}],
  ['contab2', 'contab', 'e2', 'des-contabil', 1200_00, 8, {}],
  ['soft', 'soft', 'e1', 'des-sistemas', 890_00, 12, {}],
  ['carro', 'loca', 'e1', 'des-veiculos', 2400_00, 20, {}],
  ['seguro', 'seguro', 'e1', 'des-outras', 480_00, 18, {}],
  ['luz1', 'luz', 'e1', 'des-utilidades', 620_00, 17, { estimada: true }],
  ['luz2', 'luz', 'e2', 'des-utilidades', 310_00, 17, { estimada: true }],
  ['agua1', 'agua', 'e1', 'des-utilidades', 190_00, 22, { estimada: true }],
  ['dedet', 'dedet', 'e2', 'cus-material', 350_00, 25, { postoId: 'p5' }],
]

interface Conta {
  id?: string
  fornecedor: Fornecedor
  empresaId: EmpresaId
  categoriaId?: string
  postoId?: string
  centavos: number
  /** O do boleto, quando não é o que se lançou. */
  realCentavos?: number
  competencia: Dia
  vence: Dia
  oQue: string
  /** O dia em que se lança; nulo, se uma rotina a lança. */
  entra?: Dia | null
}

type Peca = { sorte: Sorteio; mundo: Mundo; verdade: Verdade; escritorio: Escritorio; gravar: Vida['casa']['gravar'] }

const OUTRAS = MUNDO === 'contas'
const REAJUSTAM = /aluguel|contab|soft/
/** Por cento da estimativa, o que a conta vem a ser. */
const DO_ESTIMADO: readonly [number, number] = OUTRAS ? [60, 170] : [85, 115]
const TRIBUTOS = OUTRAS ? ['PIS e COFINS', 'IRPJ e CSLL', 'ISS', 'INSS retido'] : ['Simples']

export async function viverAsContas({ sorte, mundo, verdade, escritorio, gravar }: Peca) {
  const { custar, noBanco, novoId, quando } = verdade
  const { fornecedores, meses, costumes, avulsasPorMes } = mundo
  const redondo = () => sorte.um([90, 120, 150, 180, 250, 300, 350, 450, 480, 600, 900, 1200, 1500, 1800, 2400]) * 100
  const fornecedorDe = (id: string) => fornecedores.find(um => um.id === id)!
  const avulsos = fornecedores.slice(9, 22)
  const remessas = new Map<string, { id: string; fornecedor: Fornecedor; oQue: string; centavos: number }[]>()

  /** O arquivo do dia de uma empresa. O banco debita-o inteiro, ou um Pix a cada fornecedor. */
  async function mandarRemessa(empresaId: EmpresaId, dia: Dia) {
    const [contaId, contas] = [contaDe(empresaId), remessas.get(`${empresaId}/${dia}`)!]
    const ids = contas.map(({ id }) => id)
    await escritorio.mandarRemessa(empresaId, dia, ids)
    const porFornecedor = [...agruparPor(contas, um => um.fornecedor).entries()]
    const [saidas, oQue] =
      costumes.juntaARemessa && porFornecedor[1]
        ? [[[null, contas]] as const, 'remessa num débito só']
        : [porFornecedor, 'remessa']
    for (const [fornecedor, delas] of saidas) {
      const total = delas.reduce((soma, { centavos }) => soma + centavos, 0)
      const memo = fornecedor
        ? textoDoPix(sorte, contaId, fornecedor, dia)
        : sorte.um(['SISPAG FORNECEDORES', 'PAGTO FORNECEDORES LOTE', 'PIX LOTE ENVIADO'])
      noBanco(contaId, dia, -total, memo, { acao: 'titulo', ids: delas.map(({ id }) => id), oQue })
    }
  }

  /** Uma conta, do lançamento ao banco: por remessa, paga à mão e no banco, só no banco, ou com atraso. */
  function pagar({ id = novoId('d'), fornecedor, empresaId, centavos, vence, oQue, entra, ...mais }: Conta) {
    const { categoriaId = fornecedor.categoriaId, postoId, competencia, realCentavos: real = centavos } = mais
    custar({ mes: competencia.slice(0, 7), categoriaId, empresaId, postoId, centavos: real })
    const lancamento = entra === undefined ? somarDias(vence, -sorte.inteiro(5, 12)) : entra
    if (lancamento) {
      const { id: fornecedorId, nome, documento } = fornecedor
      const dele = { fornecedorId, fornecedorNome: nome, fornecedorDocumento: documento }
      const datas = { dataCompetencia: competencia, dataVencimento: vence }
      const custo = { valorCentavos: centavos, empresaId, categoriaId, ...(postoId && { postoId }) }
      const dia = [lancamento, `${meses[0]}-01`].sort().at(-1)!
      quando(dia, '09:00', () => escritorio.lancar(id, { descricao: `${oQue} ${nome}`, ...dele, ...datas, ...custo }))
    }
    const deve = { acao: 'titulo' as const, ids: [id], oQue }
    const [contaId, noPrazo] = [contaDe(empresaId), proximoDiaUtil(vence)]
    const estimadaPorCorrigir = real !== centavos
    if (!estimadaPorCorrigir && fornecedor.pix && sorte.chance(0.5)) {
      const doDia = `${empresaId}/${noPrazo}`
      if (!remessas.has(doDia)) quando(noPrazo, '10:00', () => mandarRemessa(empresaId, noPrazo))
      remessas.set(doDia, [...(remessas.get(doDia) ?? []), { id, fornecedor, oQue, centavos: real }])
      return
    }
    const memo = (dia: Dia) =>
      fornecedor.pix && sorte.chance(0.6)
        ? textoDoPix(sorte, contaId, fornecedor, dia)
        : textoDoBoleto(contaId, fornecedor)
    // Mês sim, mês não, quem paga a estimada à mão não olha o boleto.
    const semOlhar = Number(competencia.slice(5, 7)) % 2 ? 'no banco' : 'à mão'
    const como = estimadaPorCorrigir ? semOlhar : sorte.um(['à mão', 'à mão', 'no banco', 'no banco', 'com atraso'])
    if (como !== 'com atraso') {
      noBanco(contaId, noPrazo, -real, memo(noPrazo), deve)
      if (como === 'à mão') quando(noPrazo, '15:00', () => escritorio.pagarAMao(id, noPrazo, contaId))
      return
    }
    const dias = sorte.inteiro(1, 9)
    const dia = proximoDiaUtil(somarDias(vence, dias))
    const juros = Math.round(real * 0.02) + Math.round(real * 0.00033 * dias)
    noBanco(contaId, dia, -(real + juros), memo(dia), { ...deve, oQue: `${oQue}, com juros` })
    if (sorte.chance(0.6))
      quando(dia, '15:00', () => escritorio.pagarAMao(id, dia, contaId, sorte.chance(0.5) ? juros : 0))
  }

  /** O Pix que voltou e se pagou de novo, e o boleto pago duas vezes: uma dívida só. */
  function pagarDuasVezes(mes: Mes, voltou: boolean) {
    const [fornecedor, centavos, id] = [sorte.um(avulsos), redondo(), novoId('v')]
    const { id: fornecedorId, nome, documento, categoriaId } = fornecedor
    const dia = proximoDiaUtil(`${mes}-${String(sorte.inteiro(5, 15)).padStart(2, '0')}`)
    const outro = proximoDiaUtil(somarDias(dia, sorte.inteiro(2, 5)))
    const [boleto, oQue] = [!voltou && sorte.chance(0.5), voltou ? 'o Pix que voltou' : 'a conta paga duas vezes']
    const memo = (em: Dia) => (boleto ? textoDoBoleto('b1', fornecedor) : textoDoPix(sorte, 'b1', fornecedor, em))
    const deve = { acao: 'volta' as const, ids: [id] }
    custar({ mes, categoriaId, empresaId: 'e1', centavos })
    quando(`${mes}-02`, '09:00', () =>
      escritorio.lancar(id, {
        ...{ descricao: `Compra ${nome}`, fornecedorId, fornecedorNome: nome, fornecedorDocumento: documento },
        ...{ empresaId: 'e1', categoriaId, valorCentavos: centavos, dataCompetencia: `${mes}-02`, dataVencimento: dia },
      }),
    )
    noBanco('b1', dia, -centavos, memo(dia), { ...deve, oQue })
    noBanco('b1', outro, -centavos, memo(outro), { ...deve, oQue: `${oQue}, a segunda vez` })
    const devolvido = proximoDiaUtil(somarDias(voltou ? dia : outro, voltou ? 1 : sorte.inteiro(4, 12)))
    const texto = `${voltou ? 'PIX DEVOLVIDO' : 'PIX RECEBIDO'} ${nome.toUpperCase().slice(0, 18)}`
    if (voltou || sorte.chance(0.6))
      noBanco('b1', devolvido, centavos, texto, { ...deve, oQue: `${oQue}, a devolução` })
  }

  /** Tarifas e compras no débito: nascem da linha do banco. */
  function soNoExtrato(mes: Mes) {
    for (const contaId of AS_CONTAS) {
      const { empresaId } = CONTAS[contaId]
      const levar = (ate: number, centavos: number, memo: string, categoriaId: string, oQue: string) => {
        const dia = proximoDiaUtil(`${mes}-${String(sorte.inteiro(1, ate)).padStart(2, '0')}`)
        if (!dia.startsWith(mes)) return
        custar({ mes, categoriaId, empresaId, centavos })
        noBanco(contaId, dia, -centavos, memo, { acao: 'criar', categoriaId, oQue })
      }
      levar(5, 89_90, 'TAR PACOTE SERVICOS MENSAL', 'des-bancarias', 'tarifa')
      for (let vezes = sorte.inteiro(1, 4); vezes; vezes--) {
        const memo = sorte.um(['TARIFA PIX PGTO', 'TAR COBRANCA REGISTRADA', 'TARIFA TED'])
        levar(27, sorte.um([1_50, 3_20, 9_80]), memo, 'des-bancarias', 'tarifa')
      }
      for (let vezes = contaId === 'b2' ? 0 : sorte.inteiro(1, 4); vezes; vezes--) {
        const onde = sorte.um(['AUTO POSTO ESTRELA', 'PEDAGIO SUL', 'POSTO BR KM 12'])
        const centavos = sorte.um([100_00, 150_00, 200_00, sorte.inteiro(80_00, 260_00)])
        levar(27, centavos, `COMPRA CARTAO DEB ${onde}`, 'des-veiculos', 'compra no débito')
      }
    }
  }

  /** Cada tributo é uma conta, e pagam-se todos por uma guia. */
  function pagarTributos(mes: Mes, empresaId: EmpresaId) {
    const [seguinte, contaId, categoriaId] = [proximaCompetencia(mes), contaDe(empresaId), 'des-tributos']
    const vence = proximoDiaUtil(`${seguinte}-20`)
    const devidos = TRIBUTOS.slice(0, OUTRAS ? sorte.inteiro(2, 4) : 1).map(qual => ({
      ...{ id: novoId('t'), descricao: `${qual} ${mes}`, valorCentavos: sorte.inteiro(3000_00, 9000_00) },
    }))
    for (const { id, ...conta } of devidos) {
      const datas = { dataCompetencia: `${mes}-28`, dataVencimento: vence }
      custar({ mes, categoriaId, empresaId, centavos: conta.valorCentavos })
      quando(`${seguinte}-10`, '09:00', () => escritorio.lancar(id, { ...conta, empresaId, categoriaId, ...datas }))
    }
    const ids = devidos.map(({ id }) => id)
    const memo = sorte.um(['PAGTO TRIBUTOS FEDERAIS DARF', 'DAS SIMPLES NACIONAL', 'PAG TRIBUTO COD BARRAS'])
    const total = somaDe(devidos, um => um.valorCentavos)
    const oQue = ids[1] ? `${ids.length} tributos numa guia` : 'tributo'
    noBanco(contaId, vence, -total, memo, { acao: 'titulo', ids, oQue })
    if (!sorte.chance(0.5)) return
    quando(vence, '15:00', async () => {
      for (const id of ids) await escritorio.pagarAMao(id, vence, contaId)
    })
  }

  /** O fornecedor devolve uma parte do que se lhe pagou. */
  function comprarEDevolver(dia: Dia) {
    const [fornecedor, centavos, id, pago] = [sorte.um(avulsos), redondo(), novoId('p'), proximoDiaUtil(dia)]
    const { id: fornecedorId, nome, documento, categoriaId } = fornecedor
    const conta = {
      ...{ descricao: `Compra ${nome}`, fornecedorId, fornecedorNome: nome, fornecedorDocumento: documento },
      ...{ empresaId: 'e1', categoriaId, valorCentavos: centavos, dataCompetencia: dia, dataVencimento: pago },
    }
    custar({ mes: dia.slice(0, 7), categoriaId, empresaId: 'e1', centavos })
    quando(`${dia.slice(0, 7)}-02`, '09:00', () => escritorio.lancar(id, conta))
    const [compra, volta] = ['compra devolvida em parte', 'a parte que o fornecedor devolveu']
    noBanco('b1', pago, -centavos, textoDoPix(sorte, 'b1', fornecedor, pago), {
      acao: 'titulo',
      ids: [id],
      oQue: compra,
    })
    const devolvido = Math.round((centavos * sorte.inteiro(10, 60)) / 100)
    const memo = `PIX RECEBIDO ${nome.toUpperCase().slice(0, 18)}`
    const voltaEm = proximoDiaUtil(somarDias(pago, sorte.inteiro(3, 12)))
    noBanco('b1', voltaEm, devolvido, memo, { acao: 'volta', ids: [id], oQue: volta })
  }

  for (const [id, fornecedorId, empresaId, categoriaId, centavos, diaVencimento, { estimada, postoId }] of FIXAS) {
    const fornecedor = fornecedorDe(fornecedorId)
    const daConta = { empresaId, categoriaId, ...(postoId && { postoId }) }
    await gravar(`contas_fixas/${id}`, {
      ...{ descricao: `Mensal ${fornecedor.nome}`, fornecedorId, fornecedorNome: fornecedor.nome, ...daConta },
      ...{ valorCentavos: centavos, diaVencimento, vigenciaInicio: meses[0], ativo: true },
      ...(estimada && { valorEstimado: true }),
    })
    for (const mes of meses) {
      const [vence, idDoMes] = [diaNoMes(mes, diaVencimento), `fixa_${id}_${mes}`]
      const reajustada = OUTRAS && mes > meses[0]! && REAJUSTAM.test(id)
      const parte = estimada ? sorte.inteiro(...DO_ESTIMADO) : reajustada ? 104.83 : 100
      const real = Math.round((centavos * parte) / 100)
      const corrige = estimada && sorte.chance(0.5)
      if (corrige) quando(somarDias(vence, -5), '11:00', () => escritorio.corrigirValor(idDoMes, real))
      const oQue = reajustada ? 'fixa reajustada' : !estimada ? 'fixa' : corrige ? 'estimada e corrigida' : 'estimada'
      const valores = corrige ? { centavos: real } : { centavos, realCentavos: real }
      pagar({ id: idDoMes, fornecedor, ...daConta, ...valores, competencia: `${mes}-01`, vence, oQue, entra: null })
    }
  }

  for (const [i, mes] of meses.entries()) {
    const no = (de: number, ate: number) => `${mes}-${String(sorte.inteiro(de, ate)).padStart(2, '0')}`
    const noPosto = ({ categoriaId }: Fornecedor, empresaId: EmpresaId) =>
      categoriaId.startsWith('cus') ? { postoId: sorte.um(postosDe(empresaId)).id } : {}
    for (let vezes = avulsasPorMes; vezes; vezes--) {
      const [fornecedor, empresaId] = [sorte.um(avulsos), sorte.um<EmpresaId>(['e1', 'e1', 'e2'])]
      const centavos = sorte.chance(0.6) ? redondo() : sorte.inteiro(80_00, 2500_00)
      const datas = { competencia: no(1, 20), vence: no(8, 28) }
      pagar({ fornecedor, empresaId, centavos, ...datas, ...noPosto(fornecedor, empresaId), oQue: 'avulsa' })
    }
    if (i % 2 === 0) {
      const [fornecedor, empresaId, dia] = [sorte.um(avulsos.slice(0, 5)), sorte.um(DAS_DUAS), no(3, 12)]
      const valorCentavos = redondo() * 3 + sorte.um([0, 0, 1, 50])
      const pedido = { valorCentavos, parcelas: 3, primeiroVencimento: somarDias(dia, 28), dataCompetencia: dia }
      const daCompra = { fornecedor, empresaId, ...noPosto(fornecedor, empresaId), competencia: dia, entra: dia }
      for (const { valorCentavos: centavos, dataVencimento: vence } of parcelarDespesa(pedido))
        pagar({ ...daCompra, centavos, vence, oQue: 'parcela' })
    }
    if (mes < meses.at(-1)!) for (const empresaId of DAS_DUAS) pagarTributos(mes, empresaId)
    for (const voltou of [true, false]) if (sorte.chance(0.5)) pagarDuasVezes(mes, voltou)
    soNoExtrato(mes)
    if (OUTRAS) for (let vezes = 2; vezes; vezes--) comprarEDevolver(no(5, 12))
  }
}
