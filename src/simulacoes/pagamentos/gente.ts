import { noServidor } from '@nuvem/cliente/funcoes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { contasDoLiquido } from '@/afastamentos/rescisao/contasDoLiquido'
import { planoDaConta } from '@/beneficios/pagar/planoDaConta'
import type { PedidoBeneficio } from '@/beneficios/pedidos/tipos'
import { type Dia, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { diaNoMes, proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { ehSalarioDaFolha } from '@/financeiro/conciliacao/linhas/folha'
import { montarDespesaCampo } from '@/financeiro/reembolsar/despesaCampo'
import { gravarDespesas } from '@/financeiro/servidor/gravarDespesas'
import { ADIANTAMENTO_COM_LINHAS, idDoAdiantamento } from '@/folha/adiantamento/adiantamentoGuardado'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { lancarNoContasAPagar } from '@/folha/contas/lancarNoContasAPagar'
import { FOLHA_COM_LINHAS, type FolhaFechada, idDaFolhaFechada, type LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { REGRA_PADRAO } from '@/vendas/comissoes/regraEfetiva'
import { MUNDO } from '../mundos'
import type { Vida } from '../paraTestes'
import { type Escritorio, obedecer } from './escritorio'
import { levarComRecusas } from './folhaComRecusas'
import {
  contaDe,
  DAS_DUAS,
  EMPRESAS,
  type EmpresaId,
  type Mundo,
  type Pessoa,
  POSTOS,
  postosDe,
  textoDoBoleto,
  textoDoPix,
} from './mundo'
import type { Verdade } from './verdade'

/* O que se paga às pessoas: folha, adiantamento, férias, rescisão, diárias, benefícios, reembolsos e comissão. */

const decidirDespesaDeCampo =
  noServidor<typeof import('@/financeiro/reembolsar/servidor/decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo')
const lancarComissao = noServidor<typeof import('@/vendas/comissoes/servidor/lancarComissao.funcao')>('lancarComissao')

type Peca = { sorte: Sorteio; mundo: Mundo; verdade: Verdade; escritorio: Escritorio; casa: Vida['casa'] }

const GASTOS = [
  ['material', 'cus-material'],
  ['transporte', 'cus-supervisao'],
  ['combustivel', 'des-veiculos'],
] as const

export async function viverAGente({ sorte, mundo, verdade, escritorio, casa }: Peca) {
  const { banco, gravar, ler } = casa
  const { custar, noBanco, novoId, quando } = verdade
  const { pessoas, costumes, meses, fornecedores, vendedora } = mundo
  const registradas = pessoas.filter(({ freelancer }) => !freelancer)
  const no = (mes: Mes, de: number, ate = de) => `${mes}-${String(sorte.inteiro(de, ate)).padStart(2, '0')}`
  const pix = (contaId: Parameters<typeof textoDoPix>[1], quem: Pick<Pessoa, 'nome' | 'documento'>, dia: Dia) =>
    textoDoPix(sorte, contaId, quem, dia)

  const lancarTodas = (escritas: Parameters<typeof gravarDespesas>[2]) =>
    banco.transacao(async t => {
      const { recusas } = await gravarDespesas(t, { orgId: AMBIENTE_DE_TESTE }, escritas)
      if (recusas[0]) throw new Error(recusas[0].erro)
    })

  function comprarBeneficio(mes: Mes, empresaId: EmpresaId, beneficio: 'VT' | 'VR') {
    const [operadora, cada] = beneficio === 'VT' ? ['onibus', 176_00] : ['vale', 440_00]
    const operadoraDe = fornecedores.find(um => um.id === operadora)!
    const [id, contaId, pagarAte] = [`${empresaId}${beneficio}${mes}`, contaDe(empresaId), proximoDiaUtil(no(mes, 4))]
    const deles = registradas.filter(um => um.empresaId === empresaId && !um.saiu)
    const total = deles.length * cada
    const categoriaId = beneficio === 'VT' ? 'cus-vt' : 'cus-vr'
    for (const [postoId, doPosto] of agruparPor(deles, um => um.postoId))
      custar({ mes, categoriaId, empresaId, postoId, centavos: doPosto.length * cada })
    quando(proximoDiaUtil(no(mes, 1)), '09:00', () => {
      const daOperadora = { operadora, operadoraNome: operadoraDe.nome, formaPagamento: 'boleto', datas: { pagarAte } }
      const totais = { totalCentavos: total, taxaCentavos: 0, pessoas: deles.length }
      const pedido = {
        ...{ id, competencia: mes, beneficio, empresaId, estado: 'aprovado', ...daOperadora, totais },
        ...{ pessoasIds: deles.map(um => um.id), acertos: [], trilha: [], integral: {}, calculados: {} },
      } as unknown as PedidoBeneficio
      const linhas = deles.map(({ postoId }) => ({ postoId, carregarCentavos: cada })) as never
      const agora = `${mes}-01T12:00:00Z`
      return lancarTodas(planoDaConta({ pedido, linhas, guardadas: [], agora, revive: true }).escritas)
    })
    const deve = { acao: 'titulo' as const, ids: [`beneficio_${id}`], oQue: 'pedido de benefício' }
    noBanco(contaId, pagarAte, -total, textoDoBoleto(contaId, operadoraDe), deve)
    if (sorte.chance(0.4)) quando(pagarAte, '15:00', () => escritorio.pagarAMao(`beneficio_${id}`, pagarAte, contaId))
  }

  function reembolsar(mes: Mes) {
    const quem = sorte.um(registradas.filter(um => um.postoId && !um.saiu))
    const { empresaId, postoId, nome } = quem
    const centavos = sorte.chance(0.4) ? sorte.um([50, 80, 100, 150]) * 100 : sorte.inteiro(20_00, 180_00)
    const [id, gasto, contaId] = [novoId('r'), no(mes, 2, 20), contaDe(empresaId)]
    const pago = proximoDiaUtil(somarDias(gasto, sorte.inteiro(4, 7)))
    const [tipo, categoriaId] = sorte.um(GASTOS)
    custar({ mes, categoriaId, empresaId, postoId, centavos })
    quando(gasto, '18:00', () => {
      const envio = { porUid: `u-${quem.id}`, porNome: nome, emISO: `${gasto}T18:00:00.000Z`, qtdFotos: 1 }
      const oQue = { data: gasto, valorCentavos: centavos, tipo, descricao: 'comprado na hora' }
      return gravar(`despesas_campo/${id}`, { ...montarDespesaCampo({ ...envio, ...oQue, postoId }), empresaId })
    })
    quando(somarDias(gasto, 2), '09:00', () => obedecer(decidirDespesaDeCampo({ id, decisao: 'aprovar', em: pago })))
    const deve = { acao: 'titulo' as const, ids: [`campo_${id}`], oQue: 'reembolso' }
    noBanco(contaId, pago, -centavos, pix(contaId, quem, pago), deve)
    if (sorte.chance(0.4)) quando(pago, '15:00', () => escritorio.pagarAMao(`campo_${id}`, pago, contaId))
  }

  function pagarDiaria(mes: Mes) {
    const quem = sorte.um(pessoas.filter(um => um.freelancer))
    const { empresaId, id: funcionarioId, nome: funcionarioNome } = quem
    const [posto, contaId, dia] = [sorte.um(postosDe(empresaId)), contaDe(empresaId), no(mes, 2, 22)]
    const [centavos, pago] = [sorte.um([150, 160, 180]) * 100, proximoDiaUtil(somarDias(dia, sorte.inteiro(2, 4)))]
    const daPessoa = { funcionarioId, funcionarioNome, vinculo: 'freelancer', empresaDaPessoa: empresaId }
    const doPosto = { postoId: posto.id, postoNome: posto.nome, clienteId: posto.id.replace('p', 'c') }
    const enviado = { status: 'enviado', enviadoEm: `${somarDias(dia, 1)}T14:00:00.000Z` }
    quando(somarDias(dia, 1), '11:00', () =>
      gravar(`extras/${novoId('x')}`, { ...enviado, ...daPessoa, ...doPosto, data: dia, valorCentavos: centavos }),
    )
    custar({ mes, categoriaId: 'cus-salario', empresaId, postoId: posto.id, centavos })
    const deve = { acao: 'criar' as const, categoriaId: 'cus-salario', postoId: posto.id, oQue: 'diária' }
    noBanco(contaId, pago, -centavos, pix(contaId, quem, pago), deve)
  }

  function comissionar(mes: Mes) {
    const [bruto, seguinte, id] = [sorte.inteiro(30_000_00, 50_000_00), proximaCompetencia(mes), `f-${mes}`]
    const emitida = {
      numero: id,
      contratoId: 'k1',
      clienteId: 'c1',
      empresaId: 'e1',
      status: 'Emitida',
      competencia: mes,
    }
    const datas = { dataEmissao: `${mes}-25`, dataVencimento: `${seguinte}-15` }
    quando(`${mes}-25`, '10:00', () => gravar(`faturas/${id}`, { ...emitida, ...datas, valorCentavos: bruto }))
    if (seguinte > meses.at(-1)!) return
    const [centavos, pago] = [Math.round(bruto * 0.03), proximoDiaUtil(`${seguinte}-07`)]
    const deve = { acao: 'titulo' as const, ids: [] as string[], oQue: 'comissão' }
    custar({ mes, categoriaId: 'des-comissoes', empresaId: 'e1', centavos })
    quando(`${seguinte}-02`, '10:00', async () => {
      await obedecer(lancarComissao({ chave: novoId('k'), vendedorId: 'renata', mes }))
      const conta = (await ler<Despesa>('despesas')).find(um => um.comissao?.competencia === mes)
      if (!conta) return
      deve.ids.push(conta.id)
      if (sorte.chance(0.4)) quando(pago, '15:00', () => escritorio.pagarAMao(conta.id, pago, 'b1'))
    })
    noBanco('b1', pago, -centavos, pix('b1', vendedora, pago), deve)
  }

  /** A folha de cada um, já com os descontos: aqui importa para onde vai o dinheiro, e não a conta dela. */
  function linhaDaFolha({ id, nome, postoId, salarioCentavos: salario, empresaId }: Pessoa): LinhaDaFolhaFechada {
    const proventos = salario + (sorte.chance(0.4) ? sorte.inteiro(50_00, 400_00) : 0)
    const [inss, irrf] = [Math.round(proventos * 0.085), proventos > 3000_00 ? 45_10 : 0]
    const adiantamentoQuinzenal = salario > 1900_00 || empresaId === 'e2' ? Math.round(salario * 0.4) : 0
    const descontos = inss + irrf + adiantamentoQuinzenal
    const [fgts, inssPatronal, provisoes] = [0.08, 0.28, 0.2].map(parte => Math.round(proventos * parte)) as [
      number,
      number,
      number,
    ]
    const custoTotal = proventos + fgts + inssPatronal + provisoes
    const r = resultadoDeTeste({
      ...{ salarioBase: salario, periculosidade: 0, remuneracaoMensal: salario, proventos, inss, irrf, descontos },
      ...{ adiantamentoQuinzenal, liquido: proventos - descontos, fgts, inssPatronal, provisoes, custoTotal },
    })
    const doPosto = { postoId, postoNome: postoId ?? 'Sem alocação' }
    return { funcionarioId: id, funcionarioNome: nome, ...doPosto, faltas: 0, r, memoria: [] }
  }

  function pagarFolha(mes: Mes, empresaId: EmpresaId, deles: readonly Pessoa[]) {
    const [contaId, seguinte, linhas] = [
      costumes.contaDaFolha[empresaId],
      proximaCompetencia(mes),
      deles.map(linhaDaFolha),
    ]
    const soma = (
      ...campos: ('liquido' | 'custoTotal' | 'adiantamentoQuinzenal' | 'fgts' | 'inss' | 'irrf' | 'inssPatronal')[]
    ) => somaDe(linhas, ({ r }) => somaDe(campos, campo => r[campo]))
    const daFolha = { acao: 'folha' as const, mes, empresaId }
    /** Num débito só, ou um Pix a cada um. */
    function levar(dia: Dia, campo: 'liquido' | 'adiantamentoQuinzenal', oQue: string) {
      if (MUNDO === 'folha') {
        const salarios = deles.map((quem, i) => ({ quem, centavos: linhas[i]!.r[campo] }))
        const ate = somarDias(mundo.ultimoDia, -4)
        const arquivo = { contaId, dia, daFolha: { ...daFolha, oQue }, salarios, ate }
        return levarComRecusas(sorte, verdade, { ...arquivo, recusa: campo === 'liquido' ? 0.09 : 0.04 })
      }
      if (costumes.folhaNumDebitoSo[empresaId])
        return noBanco(contaId, dia, -soma(campo), sorte.um(['PAGTO SALARIO', 'SISPAG SALARIOS', 'DEB TRANSF FOLHA']), {
          ...daFolha,
          oQue,
        })
      for (const [i, quem] of deles.entries()) {
        const centavos = linhas[i]!.r[campo]
        if (centavos) noBanco(contaId, dia, -centavos, pix(contaId, quem, dia), { ...daFolha, oQue })
      }
    }

    const dia20 = proximoDiaUtil(`${mes}-20`)
    quando(somarDias(dia20, -1), '10:00', () => {
      const adiantados = linhas
        .filter(({ r }) => r.adiantamentoQuinzenal)
        .map(({ funcionarioId, funcionarioNome, r }) => ({
          funcionarioId,
          funcionarioNome,
          centavos: r.adiantamentoQuinzenal,
        }))
      const corpo = { competencia: mes, empresaId, dataPagamento: dia20, totalCentavos: soma('adiantamentoQuinzenal') }
      const id = idDoAdiantamento({ competencia: mes, empresaId })
      return banco.transacao(t =>
        gravarComLinhas(t, AMBIENTE_DE_TESTE, ADIANTAMENTO_COM_LINHAS, id, { ...corpo, linhas: adiantados } as never),
      )
    })
    levar(dia20, 'adiantamentoQuinzenal', 'adiantamento')

    const pagamentoEm = diaNoMes(seguinte, 5)
    const fechada: FolhaFechada = {
      ...{ id: idDaFolhaFechada(mes, empresaId), competencia: mes, empresaId, pagamentoEm, ressalvas: [], linhas },
      ...{ fechadaEm: `${seguinte}-02T12:00:00Z`, fechadaPor: 'Olga' },
      ...{ totalLiquidoCentavos: soma('liquido'), totalCustoCentavos: soma('custoTotal') },
    }
    const { id, ...corpo } = fechada
    quando(proximoDiaUtil(`${seguinte}-02`), '10:00', () =>
      banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id, corpo)),
    )
    for (const { postoId, r } of linhas) {
      const por = (categoriaId: string, centavos: number) => custar({ mes, categoriaId, empresaId, postoId, centavos })
      if (!postoId) por('des-admin', r.custoTotal)
      else {
        por('cus-salario', r.proventos)
        por('cus-encargos', r.fgts + r.inssPatronal)
        por('cus-provisoes', r.provisoes)
      }
    }
    const lancaEm = proximoDiaUtil(`${seguinte}-${costumes.lancaAFolhaAntes ? '03' : '09'}`)
    quando(lancaEm, '11:00', async () => {
      const feito = await lancarNoContasAPagar({
        ...{ fechada, fechadas: [], lote: null, quem: 'Olga', confirmar: async () => true },
        nomeDoPosto: new Map(POSTOS.map(um => [um.id, um.nome])),
        nomeDaEmpresa: qual => EMPRESAS[qual as EmpresaId],
      })
      if (!feito?.deuCerto) throw new Error(`A folha de ${mes} não se lançou: ${feito?.frase}`)
    })
    const baixar = (dia: Dia, salarios: boolean) =>
      quando([dia, lancaEm].sort().at(-1)!, '16:00', async () => {
        for (const conta of await escritorio.contasDaFolha(mes, empresaId))
          if (ehSalarioDaFolha(conta) === salarios) await escritorio.pagarAMao(conta.id, dia, contaId)
      })
    levar(pagamentoEm, 'liquido', 'salário')
    if (costumes.baixaAFolhaAMao) baixar(pagamentoEm, true)

    const guias = proximoDiaUtil(`${seguinte}-20`)
    if (guias >= mundo.ultimoDia) return
    const guia = (oQue: string) => ({ ...daFolha, guia: true as const, oQue })
    noBanco(contaId, guias, -soma('fgts'), sorte.um(['PAGTO FGTS DIGITAL', 'PIX QRS FGTS']), guia('guia do FGTS'))
    const daPrevidencia = sorte.um(['PAGTO DARF NUMERADO', 'DARF PREVIDENCIARIO ESOCIAL'])
    noBanco(contaId, guias, -soma('inss', 'irrf', 'inssPatronal'), daPrevidencia, guia('guia do INSS e do IR'))
    if (costumes.baixaAFolhaAMao) baixar(guias, false)
  }

  /** Já estão na provisão de cada mês. */
  function pagarFerias(mes: Mes, { id: funcionarioId, nome, documento, empresaId, salarioCentavos }: Pessoa) {
    const [contaId, inicio] = [costumes.contaDaFolha[empresaId], proximoDiaUtil(no(mes, 8, 24))]
    const [pagoEm, liquidoCentavos] = [proximoDiaUtil(somarDias(inicio, -4)), Math.round(salarioCentavos * 1.21)]
    const ferias = {
      funcionarioId,
      funcionarioNome: nome,
      empresaId,
      status: 'Paga',
      inicio,
      fim: somarDias(inicio, 29),
    }
    quando(somarDias(pagoEm, -1), '10:00', () =>
      gravar(`ferias/${novoId('f')}`, { ...ferias, pagoEm, valores: { liquidoCentavos } }),
    )
    const memo = pix(contaId, { nome, documento }, pagoEm)
    noBanco(contaId, pagoEm, -liquidoCentavos, memo, { acao: 'provisao', oQue: 'férias' })
  }

  function desligar(mes: Mes, quem: Pessoa) {
    const { empresaId, nome, id: funcionarioId } = quem
    const [id, contaId, postoId] = [novoId('s'), costumes.contaDaFolha[empresaId], quem.postoId ?? undefined]
    const [desligamento, pagamentoEm, liquidoCentavos] = [
      `${mes}-10`,
      proximoDiaUtil(`${mes}-18`),
      sorte.inteiro(2500_00, 6000_00),
    ]
    const provisao = Math.round(liquidoCentavos * 0.6)
    const verbas = [
      { id: 'saldo', tipo: 'provento', centavos: liquidoCentavos - provisao },
      { id: 'ferias-prop', tipo: 'provento', centavos: provisao, provisionadoCentavos: provisao },
    ]
    const doTermo = { termo: { liquidoCentavos, verbas }, origem: { calculo: { desligamento, pagamentoEm } } }
    const { despesas, contas } = contasDoLiquido({
      ...(doTermo as unknown as Pick<Rescisao, 'termo' | 'origem'>),
      ...{ id, func: { nome, empresaId }, postoId },
    })
    custar({ mes, categoriaId: 'cus-salario', empresaId, postoId, centavos: liquidoCentavos - provisao })
    quando(`${mes}-11`, '10:00', async () => {
      const confirmada = { situacao: 'confirmada', dtDeslig: desligamento, confirmadaEm: `${mes}-11T12:00:00Z` }
      await gravar(`rescisoes/${id}`, { funcionarioId, ...confirmada, ...doTermo, contas })
      await lancarTodas(despesas.map(um => ({ op: 'criar' as const, ...um })))
    })
    const deve = { acao: 'titulo' as const, ids: despesas.map(um => um.id), oQue: 'rescisão' }
    noBanco(contaId, pagamentoEm, -liquidoCentavos, pix(contaId, quem, pagamentoEm), deve)
    quem.saiu = true
  }

  await gravar('oportunidades/lead', { nome: 'Jardim', etapa: 'Ganhou', responsavelUid: 'renata' })
  await gravar('propostas/prop', { status: 'Aceita', oportunidadeId: 'lead', itens: [] })
  await gravar('contratos/k1', { propostaOrigemId: 'prop' })
  const aRenata = { vendedorId: 'renata', vendedorNome: vendedora.nome, percentualPct: 3, diaDePagamento: 7 }
  await gravar('comissoes_regras/r', { ...REGRA_PADRAO, prazoMeses: 60, ...aRenata })

  if (MUNDO === 'folha') {
    for (const mes of meses)
      for (const empresaId of DAS_DUAS)
        pagarFolha(
          mes,
          empresaId,
          registradas.filter(um => um.empresaId === empresaId),
        )
    return
  }
  for (const [i, mes] of meses.entries()) {
    for (const empresaId of DAS_DUAS) {
      comprarBeneficio(mes, empresaId, 'VT')
      comprarBeneficio(mes, empresaId, 'VR')
    }
    for (let vezes = 2; vezes; vezes--) reembolsar(mes)
    comissionar(mes)
    for (let vezes = 4; vezes; vezes--) pagarDiaria(mes)
    for (const empresaId of DAS_DUAS) {
      const deles = () => registradas.filter(um => um.empresaId === empresaId && !um.saiu)
      const deFerias = sorte.um(deles())
      pagarFerias(mes, deFerias)
      if (i === (empresaId === 'e1' ? 2 : 4))
        desligar(mes, sorte.um(deles().filter(um => um !== deFerias && um.postoId)))
      pagarFolha(mes, empresaId, deles())
    }
  }
}
