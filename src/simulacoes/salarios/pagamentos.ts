import { noServidor } from '@nuvem/cliente/funcoes'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { temDecimoNoAno } from '@/afastamentos/decimo/apuracao'
import { linhasAFechar } from '@/afastamentos/decimo/itensDoDecimo'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import {
  conferenciaDasFerias,
  montarFerias,
  primeiroComSaldo,
  saldosParaLancar,
} from '@/afastamentos/ferias/lancamento'
import { periodoDaMedia } from '@/afastamentos/ferias/mediaDasFerias'
import type { EscolhasDoAcerto } from '@/afastamentos/rescisao/apurarAcerto'
import { minutosPorPagar, periodoDoBanco } from '@/afastamentos/rescisao/horasPorPagar'
import { lerAcerto } from '@/afastamentos/rescisao/servidor/lerAcerto'
import { apurarDeTeste, congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { descontosDosMesesSemSalario } from '@/beneficios/perfis/descontosDoMes'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { datasDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { comOCadastroDoDia } from '@/convencoes/regua/comOCadastroDoDia'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { agoraEmMs, hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { addItem, setItem, updateItem } from '@/data/gravacao/itens'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto, RiscoDoPosto } from '@/escalas/tipos'
import { leitorDoRisco } from '@/folha/adicionais/riscoDaPessoa'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import {
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  idDoDecimoFechado,
  type ParcelaDoDecimo,
  totaisDoDecimo,
} from '@/folha/decimo/decimoFechado'
import { type Acertos, acertosPorPessoa, devolvidoNoutroMes, ultimoAcerto } from '@/folha/diferencas/acertos'
import { lancarDiferencasNoMesSeguinte } from '@/folha/diferencas/lancarDiferencas'
import { lerComplementares } from '@/folha/diferencas/lerPagamentos'
import { ehAFavor } from '@/folha/diferencas/linhaDaComplementar'
import { mudancasDepoisDoPagamento } from '@/folha/diferencas/mudancasDepoisDoPagamento'
import { dispensarDiferencas, idDoRecado, pessoasARever, quandoFechou } from '@/folha/diferencas/recados'
import type { PessoaComDiferencas, RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import { compararFechadaComAgora } from '@/folha/fechamento/compararComAgora'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { FOLHA_COM_LINHAS, type RessalvaDaFolha } from '@/folha/folhaFechada'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { horasEmFolga } from '@/folha/previa/conferencias/jornada'
import { contasDaRescisao, fraseDoQueMudou, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { lerDiarias, lerFolhasPagas, lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { usuarioAtual } from '@/sessao/atual'
import { daPessoa, lerFicha } from '../escalaEPonto'
import { abrirComplementares } from './complementares'
import { type Casa, EMPRESA } from './escritorio'
import { type Descanso, FERIADOS, type Saida } from './mundo'

/** Por qualquer motivo, também os que não se vivem aqui. */
type SaidaDeAlguem = Omit<Saida, 'motivo'> & Pick<EscolhasDoAcerto, 'motivo'>

/* Quem paga: as folhas e o que nelas ficou por acertar, as férias, o 13º, os acertos. */

const oQueConta =
  noServidor<typeof import('@/afastamentos/ferias/servidor/oQueContaNasFerias.funcao')>('oQueContaNasFerias')
const apurarDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/apurarDecimo.funcao')>('apurarDecimo')
const fecharDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/fecharDecimo.funcao')>('fecharDecimo')

/** Fecham-se antes do prazo, como quase toda a gente. */
export const PARCELAS_DO_13 = [
  { parcela: 'primeira', dia: '2026-11-25', pagaEm: '2026-11-30' },
  { parcela: 'anual', dia: '2026-12-17', pagaEm: '2026-12-18' },
] as const

interface Onde {
  empresaId?: string
  /** Os da cidade de cada um. */
  ehFeriado?: (funcionarioId: string, dia: Dia) => boolean
}

export function abrirTesouraria(
  casa: Casa,
  { empresaId = EMPRESA, ehFeriado = (_, dia) => FERIADOS.includes(dia) }: Onde = {},
) {
  const { banco, ler, raiz, servidor } = casa
  const folhas = new Map<Mes, { id: string; pagaEm: Dia }>()
  const contextoDe = (competencia: Mes) =>
    lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId, hoje: hoje() })

  const complementares = abrirComplementares(casa)
  const lerAcertos = async () => ({
    lancamentos: await ler<LancamentoDaPrevia>('lancamentos_previa'),
    complementares: await lerComplementares(leitorDeUmaVez(banco, AMBIENTE_DE_TESTE)),
  })

  /** As pessoas que "Pré-folha" manda rever em cada mês já pago. */
  async function porRever(competenciaAtual: Mes, acertos: Acertos) {
    const recados = await ler<RecadoDoMesFechado>('recados_do_mes_fechado')
    if (!recados.length) return []
    const contexto = await contextoDe(competenciaAtual)
    return pessoasARever({
      ...{ recados, competenciaAtual, fechadoEm: quandoFechou(contexto) },
      ultimoLancamentoDaOrigem: (mes, id) => ultimoAcerto(acertosPorPessoa(acertos, mes).get(id)),
    })
  }

  /**
   * "Corrigir sem reabrir": lança-as na folha que a tela propõe, ou paga-as já numa complementar, como ela manda a quem saiu. Quem
   * acerta uma saída só olha para a pessoa que sai.
   */
  async function acertarMesesPagos(
    competenciaAtual: Mes,
    { soDe, pagarJa }: { soDe?: string; pagarJa?: boolean } = {},
  ) {
    const feitos = await lerAcertos()
    for (const { competencia: mes } of await porRever(competenciaAtual, feitos)) {
      const contexto = await contextoDe(mes)
      const fechada = (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, folhas.get(mes)!.id))!
      const acertos = acertosPorPessoa(feitos, mes)
      const recados = await ler<RecadoDoMesFechado>('recados_do_mes_fechado')
      const deHoje = (await calcularMes(contexto)).pessoas.map(({ func, r }) => ({ funcionarioId: func.id, r }))
      const { itens: todos, destino } = await mudancasDepoisDoPagamento({
        ...{ contexto, fechada, acertos, devolvidos: devolvidoNoutroMes(feitos.lancamentos, mes) },
        recados: recados.filter(({ competencia }) => competencia === mes),
        rescisoes: (await ler<Rescisao>('rescisoes')).filter(({ situacao }) => situacao === 'confirmada'),
        pendentes: new Set(compararFechadaComAgora(fechada, deHoje).map(({ funcionarioId }) => funcionarioId)),
      })
      const itens = todos.filter(({ funcionarioId }) => !soDe || funcionarioId === soDe)
      const pessoas = itens.filter(({ propostas }) => propostas.length)
      const comAfastamento = new Set(pessoas.map(({ funcionarioId }) => funcionarioId))
      const escolha = { podeAfastamento: true, comAfastamento }
      const naComplementar = pessoas.filter(
        d => d.saiuEm || (pagarJa && !d.outras.length && d.propostas.every(ehAFavor)),
      )
      await complementares.pagar(naComplementar, { ...escolha, contexto, fechada, acertos })
      const naFolha = pessoas.filter(d => !naComplementar.includes(d))
      const pedido = { ...escolha, pessoas: naFolha, destino, acertos, mesPago: mes }
      const { erro } = naFolha.length ? await lancarDiferencasNoMesSeguinte(pedido) : {}
      if (erro) throw new Error(erro)
      for (const item of itens) await lancarOQueSeMostra(item, mes, destino!)
      await servidor.gatilhos.esperar()
    }
  }

  /** O adicional que só depois se soube: a tela mostra quanto falta, e manda lançá-lo à mão. */
  async function lancarOQueSeMostra(item: PessoaComDiferencas, mes: Mes, destino: Mes) {
    const { funcionarioId, funcionarioNome, empresaId, outras } = item
    const doAdicional = outras.filter(({ rotulo }) =>
      /^(Periculosidade|Insalubridade)$|acerte-as com ele$/.test(rotulo),
    )
    const descricao = `Adicional de ${mes}`
    // "Há … lançados à mão: confira se não é a mesma diferença": as horas de uma folga não são o adicional.
    const jaLancados = (await daPessoa<LancamentoDaPrevia>(casa, 'lancamentos_previa', funcionarioId)).filter(
      lancado => lancado.descricao === descricao && lancado.situacao === 'ativo',
    )
    const valorCentavos =
      somaDe(doAdicional, ({ de, para }) => para - de) - somaDe(jaLancados, lancado => lancado.valorCentavos)
    if (valorCentavos > 0) {
      const id = [funcionarioId, mes, destino, valorCentavos].join('_')
      const { recusas } = await gravarLancamentos([
        {
          ...{ id, competencia: destino, empresaId, funcionarioId, funcionarioNome, descricao, valorCentavos },
          ...{ natureza: 'diferencaSalarial', referencia: mes, origem: 'avulso' },
        },
      ])
      if (recusas.length) throw new Error(`${funcionarioId}: ${recusas[0]!.erro}`)
    }
    // Ninguém dispensa no mesmo milésimo em que lançou: a lista primeiro muda à frente dele.
    const umSegundoDepois = new Date(agoraEmMs() + 1_000).toISOString()
    const motivo = 'Conferido e lançado à mão'
    const { corpo, erro } = dispensarDiferencas(item, mes, motivo, usuarioAtual()!, umSegundoDepois)
    if (erro) throw new Error(erro)
    if (outras.length) await setItem('recados_do_mes_fechado', idDoRecado(mes, funcionarioId), corpo!)
  }

  /** Reabre, deixa gravar, e fecha outra vez sem marcar ninguém: o que mudou acerta-se na folha seguinte. */
  async function comOsMesesReabertos(desde: Dia, gravar: () => Promise<unknown>) {
    const pagos = [...folhas].filter(([mes]) => mes >= desde.slice(0, 7))
    for (const [, { id }] of pagos)
      await mudarFechamento({ id, acao: 'reabrir', motivo: 'Mudança de posto que se soube depois' })
    await gravar()
    await servidor.gatilhos.esperar()
    for (const [mes, { pagaEm }] of pagos) await casa.fecharFolha(mes, empresaId, pagaEm, [], '', [])
  }

  const lerLinhas = async (id: string) => (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id))!.linhas

  /** "Fora da folha fechada…: se ninguém pagou esses dias, reabra o mês." Fecha-se outra vez só com quem falta. */
  async function pagarQuemFicouDeFora(mes: Mes, ids: string[]) {
    const { id, pagaEm } = folhas.get(mes)!
    await mudarFechamento({ id, acao: 'reabrir', motivo: 'Admissão registrada depois do fechamento' })
    await casa.fecharFolha(mes, empresaId, pagaEm, [], '', ids)
  }

  async function lancarHoraExtra(
    funcionarioId: string,
    competencia: Mes,
    minutos: number,
    descricao: string,
    natureza: 'horaExtraMes' | 'horaExtraMesDomFer' = 'horaExtraMes',
  ) {
    if (!minutos) return
    const { recusas } = await gravarLancamentos([
      {
        ...{ id: `${funcionarioId}-${natureza}-${competencia}`, competencia, empresaId, funcionarioId },
        ...{ funcionarioNome: funcionarioId, natureza, descricao, quantidadeMinutos: minutos },
      },
    ])
    if (recusas.length) throw new Error(`${funcionarioId}: ${recusas[0]!.erro}`)
    await servidor.gatilhos.esperar()
  }

  /** Os minutos de "7h20 em 01/01 e 8h00 em 17/10". Quem os lança sabe que o feriado se paga em dobro, e que no 12x36 não. */
  async function minutosDasFolgas(funcionarioId: string, competencia: Mes, frase: string) {
    const ficha = await lerFicha(casa, funcionarioId)
    const lotacoes = await daPessoa<Lotacao>(casa, 'escalas', funcionarioId)
    const emDobro = (dia: Dia) => {
      const lotacao = lotacaoNoPeriodo(lotacoes, ficha, { de: dia, ate: dia })
      return ehFeriado(funcionarioId, dia) && !!lotacao && jornadaNaData(lotacao, dia).tipoJornada !== '12x36'
    }
    const minutos = { comuns: 0, emDobro: 0 }
    for (const [, h, min, dia, mes] of frase.matchAll(/(\d+)h(\d\d) em (\d\d)\/(\d\d)/g))
      minutos[emDobro(`${competencia.slice(0, 4)}-${mes}-${dia}`) ? 'emDobro' : 'comuns'] +=
        Number(h) * 60 + Number(min)
    return minutos
  }

  /** "Com turno em dia de folga ou feriado: …o resto se lança à mão." A frase diz quanto. */
  async function lancarAsFolgas(competencia: Mes, casos: readonly string[]) {
    for (const caso of casos) {
      const [funcionarioId = '', frase = ''] = caso.split(': ')
      if (frase.includes('já se lançaram')) continue
      const { comuns, emDobro } = await minutosDasFolgas(funcionarioId, competencia, frase)
      await lancarHoraExtra(funcionarioId, competencia, comuns, `Cobertura: ${frase}`)
      await lancarHoraExtra(funcionarioId, competencia, emDobro, `Feriado: ${frase}`, 'horaExtraMesDomFer')
    }
  }

  async function fecharFolha(mes: Mes, pagaEm: Dia, pagarJa = false) {
    await acertarMesesPagos(mes, { pagarJa })
    const aConferir = await casa.aConferir(mes, empresaId)
    await lancarAsFolgas(mes, aConferir['folga-trabalhada'] ?? [])
    const deFora = [...(aConferir['sem-o-mes-anterior'] ?? [])]
    if (deFora.length) await pagarQuemFicouDeFora(mesAnterior(mes), deFora)
    // Quem faltava nele também entra quando se reabre por outra pessoa.
    const anterior = folhas.get(mesAnterior(mes))
    const doMesAnterior = anterior ? await lerLinhas(anterior.id) : []
    const id = await casa.fecharFolha(mes, empresaId, pagaEm)
    folhas.set(mes, { id, pagaEm })
    return { linhas: await lerLinhas(id), doMesAnterior }
  }

  /** Fecha como está, sem acertar nada antes: aceita também o que só o servidor ressalva. Responde o que por toda a parte se avisou. */
  async function fecharSemLer(mes: Mes, pagaEm: Dia) {
    const avisos = await casa.aConferir(mes, empresaId)
    const porAcertar = (await porRever(mes, await lerAcertos())).flatMap(({ pessoas }) => pessoas)
    let id: string
    try {
      id = await casa.fecharFolha(mes, empresaId, pagaEm)
    } catch (erro) {
      const { ressalvas } = (erro as { details?: { ressalvas?: RessalvaDaFolha[] } }).details ?? {}
      if (!ressalvas) throw erro
      for (const { chave, texto } of ressalvas) avisos[chave] ??= [texto]
      id = await casa.fecharFolha(mes, empresaId, pagaEm, Object.keys(avisos))
    }
    folhas.set(mes, { id, pagaEm })
    return { linhas: await lerLinhas(id), avisos: { ...avisos, 'mes-pago-por-rever': porAcertar } }
  }

  async function marcarFerias(id: string, { inicio, dias, vendidos, adianta13 }: Descanso): Promise<string> {
    const [ficha, registrosDaPessoa] = [await lerFicha(casa, id), await daPessoa<Ferias>(casa, 'ferias', id)]
    const { faltas, afastada, parcelasDoDecimo } = (await oQueConta({ pessoas: [id] }))[id]!
    const pedido = { inicio, dias, abono: vendidos, adiantar13: adianta13 }
    const aquisitivo = primeiroComSaldo(saldosParaLancar(ficha, registrosDaPessoa, hoje(), faltas, inicio))!
    const conferencia = conferenciaDasFerias({
      ...{ ficha, pedido, aquisitivo, registrosDaPessoa, afastada, parcelasDoDecimo, hoje: hoje() },
    })
    if (conferencia.erros.length) throw new Error(`${id}, férias de ${inicio}: ${conferencia.erros}`)
    return addItem('ferias', montarFerias({ funcionario: ficha, pedido, aquisitivo, conferencia }))
  }

  /** "Marcar como paga", na aba Férias. */
  async function pagarFerias(id: string, feriasId: string) {
    const ficha = await lerFicha(casa, id)
    const ferias = (await daPessoa<Ferias>(casa, 'ferias', id)).find(umas => umas.id === feriasId)!
    const lotacoes = await daPessoa<Lotacao>(casa, 'escalas', id)
    const [postos, riscos] = [await ler<Posto>('postos'), await ler<RiscoDoPosto>('postos_risco')]
    const { pontos } = await lerRegistrosDoPonto(banco, AMBIENTE_DE_TESTE, periodoDaMedia(ferias)!, id)
    const [parametros, baseLegal] = [
      { ...PARAMETROS_DO_DP_PADRAO, ...(await banco.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`)) },
      fonteDaBase(),
    ]
    const { fimISO } = datasDasFerias(ferias.inicio, ferias.diasGozados)
    // De um mês inteiro de férias, os descontos da ficha tiram-se do recibo.
    const descontos = descontosDosMesesSemSalario(ficha, ferias.inicio, fimISO, parametros.perfis, {})
    const dosPostos = { riscos: mapaPorId(riscos), postos: mapaPorId(postos), config: parametros, baseLegal }
    const riscoDoPosto = leitorDoRisco(dosPostos, ficha, lotacoes)(ferias.inicio, lotacoes[0]?.postoId)
    const aoSair = lotacaoNoPeriodo(lotacoes, ficha, { de: ferias.inicio, ate: ferias.inicio })
    const cadastro = { sindicatos: await ler('sindicatos'), instrumentos: await ler('instrumentos') } as never
    const { config, regua } = comOCadastroDoDia({ config: parametros, regua: cadastro }, ferias.inicio)
    const adicionais = adicionaisPelaRegua({
      ...{ regua, config, convencoes: [], competencia: ferias.inicio.slice(0, 7) },
      ...{ postosById: mapaPorId(postos), base: baseDosAdicionais(config) },
    })?.(fichaNaData(ficha, ferias.inicio), aoSair?.postoId, aoSair && jornadaNaData(aoSair, ferias.inicio).tipoJornada)
    const trabalho = {
      ...{ batidas: pontos.get(id) ?? [], lotacoes, postos, contratos: [], diarias: [], riscoDoPosto, adicionais },
      lancamentos: await daPessoa<LancamentoDaPrevia>(casa, 'lancamentos_previa', id),
      semTrabalho: (await oQueConta({ pessoas: [id] }))[id]!.mesesSemTrabalho,
    }
    const { recibo, daMedia, remuneracaoBaseCentavos, mediaVariaveisCentavos } = calcularPeriodoDeFerias(
      { ferias, ficha, parametros, trabalho, descontos, pagamento: hoje() },
      baseLegal,
    )
    const valores = {
      ...valoresCongeladosDasFerias(recibo, remuneracaoBaseCentavos, mediaVariaveisCentavos),
      ...{ calculadoEm: hoje(), salarioCentavos: fichaNaData(ficha, ferias.inicio).salarioCentavos, ...daMedia },
    }
    await updateItem('ferias', feriasId, { status: 'Paga', pagoEm: hoje(), valores })
    return valores
  }

  async function fecharParcela(ano: number, parcela: ParcelaDoDecimo, pagamentoEm: Dia) {
    const quadro = await ler<Funcionario>('funcionarios')
    const fichas = quadro.filter(ficha => ficha.empresaId === empresaId && temDecimoNoAno(ficha, ano))
    const apuradas: Awaited<ReturnType<typeof apurarDecimo>> = []
    for (const { id } of fichas) apuradas.push(...(await apurarDecimo({ ano, pessoas: [id] })))
    const [fechados, ferias] = [await ler<DecimoFechado>('decimos_fechados'), await ler<Ferias>('ferias')]
    const fechamentos = await Promise.all(
      fechados.map(async ({ id }) => (await lerComLinhas(banco, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, id))!),
    )
    const pedido = { ano, parcela, empresaId, pagamentoEm }
    const pessoas = apuradas.map(apurada => ({
      ...apurada,
      func: fichas.find(({ id }) => id === apurada.funcionarioId)!,
    }))
    const linhas = linhasAFechar(pessoas, { ...pedido, fechamentos, ferias, quadro }, fonteDaBase())
    await fecharDecimo({ ...pedido, totaisVistos: totaisDoDecimo(linhas) })
    await servidor.gatilhos.esperar()
    return (await lerComLinhas(
      banco,
      AMBIENTE_DE_TESTE,
      DECIMO_COM_LINHAS,
      idDoDecimoFechado(ano, parcela, empresaId),
    ))!.linhas
  }

  /** O que a aba Saída avisa do termo, e as horas de folgas trabalhadas que manda lançar. */
  async function avisosDaSaida(funcionarioId: string, desligamento: Dia) {
    const { registros } = await lerAcerto(banco, raiz, funcionarioId, desligamento)
    const acerto = await apurarDeTeste(banco, funcionarioId, desligamento)
    const periodo = periodoDoBanco(acerto)
    const [ponto, diarias, pagas] = await Promise.all([
      lerRegistrosDoPonto(banco, AMBIENTE_DE_TESTE, periodo, funcionarioId),
      lerDiarias(banco, AMBIENTE_DE_TESTE, periodo, funcionarioId),
      lerFolhasPagas(banco, AMBIENTE_DE_TESTE, periodo, funcionarioId),
    ])
    const minutos = minutosPorPagar(acerto, registros, { ponto, diarias, folhas: pagas }, hoje())
    const avisos = [...acerto.diasDoInss, ...acerto.faltasSemTurno, ...acerto.feriasCanceladas]
    return { minutos, emQueFolgas: horasEmFolga(acerto.linha), avisos }
  }

  /** "Há … trabalhadas em folgas (7h20 em 01/01), …que ninguém pagou. As que se devem, lance-as em … como 'Hora extra', ou…" */
  async function lancarHorasPorPagar(funcionarioId: string, desligamento: Dia) {
    const { minutos, emQueFolgas } = await avisosDaSaida(funcionarioId, desligamento)
    if (!minutos) return
    const mes = desligamento.slice(0, 7)
    const feriados = await minutosDasFolgas(funcionarioId, mes, emQueFolgas)
    const emDobro = Math.min(minutos, feriados.emDobro)
    await lancarHoraExtra(funcionarioId, mes, minutos - emDobro, 'Folgas trabalhadas')
    await lancarHoraExtra(funcionarioId, mes, emDobro, 'Feriados trabalhados', 'horaExtraMesDomFer')
  }

  /** A aba Saída, tal como se abre. */
  async function confirmarSaida(funcionarioId: string, { dia: desligamento, motivo, aviso }: SaidaDeAlguem) {
    const origem = await congelarAcerto(banco, funcionarioId, {
      ...{ motivo, desligamento },
      ...(aviso && { avisoTrabalhado: true, dataDoAviso: aviso }),
    })
    await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
      ...{ acao: 'confirmarDesligamento', funcionarioId, origem },
    })
    return origem
  }

  /** Depois de lançadas as diferenças e as horas que ela manda lançar. */
  async function acertar(funcionarioId: string, saida: SaidaDeAlguem) {
    await acertarMesesPagos(saida.dia.slice(0, 7), { soDe: funcionarioId })
    await lancarHorasPorPagar(funcionarioId, saida.dia)
    return confirmarSaida(funcionarioId, saida)
  }

  const termoDe = async (funcionarioId: string) =>
    (await daPessoa<Rescisao>(casa, 'rescisoes', funcionarioId)).find(({ situacao }) => situacao === 'confirmada')!

  /** Paga o termo, refeito antes se a ficha de quem saiu o manda refazer. Responde o novo. */
  async function pagarAcerto(funcionarioId: string, saida: SaidaDeAlguem) {
    const antes = await termoDe(funcionarioId)
    const refeito = fraseDoQueMudou(antes, antes.mudouDepois) ? await acertar(funcionarioId, saida) : null
    for (const { id } of contasDaRescisao(await termoDe(funcionarioId)))
      await casa.gravar(`despesas/${id}`, { status: 'Pago', dataPagamento: hoje() })
    return refeito
  }

  return {
    complementares,
    comOsMesesReabertos,
    fecharFolha,
    fecharSemLer,
    marcarFerias,
    pagarFerias,
    fecharParcela,
    avisosDaSaida,
    confirmarSaida,
    acertar,
    pagarAcerto,
    termoDe,
  }
}
