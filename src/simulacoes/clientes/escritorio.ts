import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import type { abrirCasa } from '@/acontecimentos/paraTestes'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, type Mes, mesAnterior, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { updateItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { Posto } from '@/escalas/tipos'
import { pendencias } from '@/faturamento/central/aFaturar/filtrosDoAFaturar'
import { planoDeEmissao } from '@/faturamento/central/planoDeEmissao'
import { aplicarReajuste, contratoReajustado } from '@/faturamento/contratos/aplicarReajuste'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import {
  contratoAteOEncerramento,
  type EncerramentoDeContrato,
  ultimoDiaSeConfirmar,
} from '@/faturamento/contratos/contratoSituacao'
import {
  abrirContrato,
  camposDoContrato,
  type FormularioDoContrato,
} from '@/faturamento/contratos/formulario/formularioDoContrato'
import { atualizarContrato, criarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { lerContratos } from '@/faturamento/contratos/leituraDosContratos'
import { comAMudanca, porAcertarNosFaturados } from '@/faturamento/contratos/mesCobrado'
import { postosQueFecham } from '@/faturamento/contratos/postosQueFecham'
import { type IndicesDeReajuste, reajusteDaSugestao } from '@/faturamento/contratos/reajusteContrato'
import { registroDoEncerramento } from '@/faturamento/contratos/registroDoEncerramento'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import { normalizarAuditoria } from '@/faturamento/emitir/configDaAuditoria'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { emitirLote } from '@/faturamento/emitir/emitirLote'
import { novaChaveDeIdempotencia } from '@/faturamento/emitir/idempotencia'
import { inicioDoFaturamentoPorEmpresa, separarAntesDoInicio } from '@/faturamento/emitir/inicioDoFaturamento'
import type { ItemAFaturar } from '@/faturamento/emitir/tipos'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { registrarAcaoDoMes } from '@/faturamento/fechamento/registrarAcaoDoMes'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { fechamentoDaMedicao } from '@/faturamento/medir/faturaDaMedicao'
import { apurarNoServidor, fecharMedicao, gravarMedicao, reabrirMedicao } from '@/faturamento/medir/gravarMedicao'
import {
  comOContratoDeAgora,
  comOEfetivoDosPostos,
  comOPrecoEscrito,
  comOsTurnosContados,
  paraMontar,
  postosDaMedicao,
} from '@/faturamento/medir/montarMedicao'
import type { Medicao, PostoMedido } from '@/faturamento/medir/tipos'
import { emitirNotaDaFatura, pedirCancelamentoDaNfse } from '@/faturamento/notas/nfse'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { lancarNoContasAPagar } from '@/folha/contas/lancarNoContasAPagar'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { deckPadrao } from '@/vendas/apresentacao/deck'
import { dadosDeTeste } from '@/vendas/apresentacao/paraTestes'

const MOTIVO = 'Conferido com o cliente'
const POR = 'Marta'

/** Só diz o que a emissão fará: não manda conferir nada. */
const SO_ANUNCIA = /^há uma fatura PREVISTA pelo valor cheio, que a da medição vai substituir$/

const centavosDe = (texto: string): number => Number(texto.replace(/\D/g, ''))

/** O primeiro mês que a empresa fatura por aqui. */
export const CONFIG: { inicioNoSistema: Record<string, { competencia: Mes }> } = {
  inicioNoSistema: { e: { competencia: '2026-11' } },
}

const propostaPublica = noServidor<typeof import('@/vendas/aceite/servidor/propostaPublica.funcao')>('propostaPublica')
const gerarContrato =
  noServidor<typeof import('@/vendas/aceite/servidor/gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')

type ConferirMedicao = (medicao: Medicao, avisos: readonly string[]) => Medicao

type Casa = Awaited<ReturnType<typeof abrirCasa>>

/** O que se faz nas telas de contratos, medições e faturas, e as frases que elas mostram. */
export function abrirEscritorio(casa: Casa, config = CONFIG) {
  const { ler, gravar, servidor } = casa
  const quem = { uid: servidor.uids.Admin, nome: POR }
  const esperar = () => servidor.gatilhos.esperar()

  const lerServicos = async () =>
    lerServicosFiscais((await ler<object>('config')).find(({ id }) => id === 'servicos_fiscais'))

  async function cadastros() {
    return {
      contratos: await ler<Contrato>('contratos'),
      encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
      medicoes: await ler<Medicao>('medicoes'),
      faturas: await ler<Fatura>('faturas'),
      empresas: await ler<Empresa>('empresas'),
      clientes: await ler<Cliente>('clientes'),
      postos: await ler<Posto>('postos'),
    }
  }
  type Cadastros = Awaited<ReturnType<typeof cadastros>>

  const ateOFim = ({ contratos, encerramentos }: Cadastros, id: string) => {
    const contrato = contratos.find(um => um.id === id)!
    const dele = encerramentos.filter(({ contratoId }) => contratoId === id)
    return { contrato, dele, cortado: contratoAteOEncerramento(contrato, dele) }
  }

  let fechadoAte: Mes = ''
  /** "Fechar o mês" do faturamento, com a razão do que ainda falta. */
  async function fecharOMes(mes: Mes) {
    await registrarAcaoDoMes({ acao: 'fechar', mes, motivo: 'O que falta acerta-se no mês aberto' })
    fechadoAte = mes
  }

  /** O Admin reabre-o, e os que vieram depois: fecham-se todos com o seguinte. */
  async function reabrir(mes: Mes) {
    for (; fechadoAte && fechadoAte >= mes; fechadoAte = mesAnterior(fechadoAte))
      await registrarAcaoDoMes({ acao: 'reabrir', mes: fechadoAte, motivo: 'O cliente pediu outra fatura' })
  }

  async function assinar(termos: Partial<Contrato>): Promise<string> {
    const id = await criarContrato(
      camposDoContrato(abrirContrato(termos), {}, POR, ''),
      await ler<Contrato>('contratos'),
    )
    await esperar()
    return id
  }

  /** O formulário do contrato, com o que mudou a valer desde o dia que se escolhe. Responde o que ele diz por acertar. */
  async function mudarContrato(id: string, mudanca: Partial<FormularioDoContrato>, valeDesde?: Dia) {
    const lidos = await cadastros()
    const { contrato, dele, cortado } = ateOFim(lidos, id)
    const { valorMensalCentavos, status, clienteId } = mudanca
    const lembradas = {
      ...(valorMensalCentavos && { valorMensalCentavos }),
      ...(status && { status }),
      ...(clienteId && { clienteId }),
    }
    const depois = comAMudanca(contrato, lembradas, valeDesde ?? `${hoje().slice(0, 7)}-01`, hoje())
    const ditas = porAcertarNosFaturados(cortado, contratoAteOEncerramento(depois, dele), lidos.faturas, lidos.clientes)
    const campos = camposDoContrato({ ...abrirContrato(contrato), ...mudanca }, contrato, POR, '')
    await atualizarContrato(contrato, { ...campos, ...(valeDesde && { valeDesde }) })
    await esperar()
    return ditas
  }

  /** O cartão do reajuste de cada ficha: o que está pronto aplica-se. */
  async function reajustar(indices: IndicesDeReajuste) {
    const lidos = await cadastros()
    const ditas: { contratoId: string; frases: string[] }[] = []
    const semEquipe = { documentos: null, escalas: [], pessoas: [] }
    for (const { contrato, reajuste } of lerContratos({ ...lidos, ...semEquipe, indices, hoje: hoje() })) {
      const novo = reajusteDaSugestao(reajuste, POR)
      if (!novo) continue
      const { valores = [] } = reajuste!
      const depois = contratoReajustado(contrato, novo, valores, hoje())
      const frases = porAcertarNosFaturados(contrato, depois, lidos.faturas, lidos.clientes)
      ditas.push({ contratoId: contrato.id, frases })
      await aplicarReajuste(contrato, novo, valores)
      await esperar()
    }
    return ditas
  }

  /** Em "Postos de Serviço", "Inativo" desde o dia que se diz. */
  async function fecharPosto(id: string, desde: Dia) {
    await updateItem('postos', id, { status: 'Inativo', valeDesde: desde })
    await esperar()
  }

  /** "Notificar encerramento". */
  async function notificar(id: string, dataEfeito: Dia) {
    const { contrato } = ateOFim(await cadastros(), id)
    const ato = { tipo: 'notificado', motivo: 'rescisao-cliente', dataEfeito } as const
    await gravarEmLote([registroDoEncerramento(contrato, ato, quem, contrato)])
    await esperar()
  }

  /** "Confirmar encerramento", com os postos que a janela marca. Responde o que ela diz por acertar. */
  async function encerrar(id: string) {
    const lidos = await cadastros()
    const { contrato, dele, cortado } = ateOFim(lidos, id)
    const fim = ultimoDiaSeConfirmar(dele)
    const { postos } = postosQueFecham(contrato, somarDias(fim, 1), lidos)
    const ato = { tipo: 'concluido', dataEfeito: fim, postosQueFecham: postos.map(um => um.id) } as const
    const depois = contratoAteOEncerramento(contrato, [...dele, { ...ato, contratoId: id, quando: agoraEmISO() }])
    const ditas = porAcertarNosFaturados(cortado, depois, lidos.faturas, lidos.clientes)
    await gravarEmLote([registroDoEncerramento(contrato, ato, quem, contrato)])
    await esperar()
    return ditas
  }

  /** "Nova medição", ou a que se reabriu, "Apurar" e "Fechar"; `conferir` preenche os indicadores, e responde ao que a apuração manda conferir. */
  async function medir(contratoId: string, mes: Mes, conferir: ConferirMedicao, reaberta?: Medicao) {
    const lidos = await cadastros()
    const { dele, contrato: guardado } = ateOFim(lidos, contratoId)
    const contrato = contratoAteOEncerramento(contratoNoMes(guardado, mes), dele)
    const cliente = lidos.clientes.find(({ id }) => id === contrato.clienteId)!
    const montadaCom = paraMontar(contrato, mes)
    const nova: Medicao = reaberta
      ? { ...reaberta, ...comOContratoDeAgora(reaberta, contrato) }
      : {
          ...{ id: '', contratoId, clienteId: cliente.id, clienteNome: cliente.nome, competencia: mes },
          ...{ status: 'Aberta', indicadores: [], montadaCom },
          postos: postosDaMedicao(contrato, lidos.postos, montadaCom.valorCentavos, mes),
        }
    const { comparacao, avisos, contadoEm } = await apurarNoServidor(nova)
    const apurada = comOsTurnosContados(comOEfetivoDosPostos(nova, lidos.postos), contrato, comparacao, contadoEm)
    const conferida = conferir(apurada, avisos)
    const escreveu = (um: PostoMedido, i: number) => um.valorMensalCentavos !== apurada.postos[i]!.valorMensalCentavos
    const medicao = {
      ...conferida,
      postos: conferida.postos.map((um, i) => (escreveu(um, i) ? comOPrecoEscrito(um, contrato, mes) : um)),
    }
    medicao.id = await gravarMedicao(medicao, reaberta ?? medicao)
    const { faturaPronta, ...fechada } = fechamentoDaMedicao(medicao, { contrato, cliente }, agoraEmISO())
    await fecharMedicao(medicao.id, medicao, { ...fechada, faturaPronta: { ...faturaPronta, medicaoId: medicao.id } })
    await esperar()
  }

  /** A medição que se fechou antes de o contrato mudar reabre-se, e mede-se de novo. */
  async function corrigirMedicoes(conferir: ConferirMedicao) {
    for (const { medicaoId, alertas } of await aFaturar(await cadastros())) {
      if (!/o contrato mudou depois de a medição se montar/.test(alertas.join())) continue
      await reabrirMedicao((await cadastros()).medicoes.find(({ id }) => id === medicaoId)!)
      await esperar()
      const reaberta = (await cadastros()).medicoes.find(({ id }) => id === medicaoId)!
      await medir(reaberta.contratoId, reaberta.competencia, conferir, reaberta)
    }
  }

  /** A prevista que não seguiu o contrato corrige-se para o valor que a lista diz. */
  async function corrigirPrevistas() {
    for (const { faturaPrevistaId: faturaId, alertas } of await aFaturar(await cadastros())) {
      const vale = /o contrato vale agora (R\$\s[\d.,]+\d) neste mês/.exec(alertas.join())?.[1]
      if (!vale || !faturaId) continue
      await acaoDaFatura({ acao: 'editar', faturaId, campos: { valorCentavos: centavosDe(vale) }, motivo: MOTIVO })
      await esperar()
    }
  }

  async function aFaturar(lidos: Cadastros) {
    const contexto = { hoje: hoje(), centralLigada: false, config: await lerServicos(), cfgFat: config }
    const inicios = inicioDoFaturamentoPorEmpresa({ cfg: config, ...lidos, ate: hoje() })
    const { itens } = separarAntesDoInicio(calcularAFaturar({ ...lidos, ...contexto }), inicios).resultado
    return pendencias(itens, false, '', hoje())
  }

  /** "A faturar": marcar todas, conferir o lote e emitir. O que fica em triagem sai com a razão, se `confere` o aprova. */
  async function emitir(confere: (item: ItemAFaturar, porque: string) => boolean) {
    await corrigirPrevistas()
    const lidos = await cadastros()
    const auditoria = normalizarAuditoria(null)
    const liberadas = new Map<string, { justificativa: string }>()
    const escolhidas: ItemAFaturar[] = []
    for (const { item, emTriagem, achados } of planoDeEmissao(await aFaturar(lidos), {
      ...lidos,
      auditoria,
    }).linhas) {
      const porque = [...achados.map(({ texto }) => texto), ...item.alertas.filter(um => !SO_ANUNCIA.test(um))]
      if (porque.length && !confere(item, porque.join('; '))) continue
      escolhidas.push(item)
      if (emTriagem) liberadas.set(item.chave, { justificativa: MOTIVO })
    }
    const previa = planoDeEmissao(escolhidas, { ...lidos, auditoria, liberadas })
    const resultados = await emitirLote({ previa, liberadas, vencimentos: new Map(), controles: { quem } })
    await esperar()
    await relancar()
    return resultados.filter(({ estado }) => !['emitida', 'criada'].includes(estado))
  }

  /** "Faturas sem nota": emitem-se todas. */
  async function emitirNotas() {
    const comNota = new Set((await ler<NotaFiscalServico>('notas_fiscais')).map(({ faturaId }) => faturaId))
    for (const fatura of await ler<Fatura>('faturas'))
      if (faturaEmitidaOuPaga(fatura) && !comNota.has(fatura.id)) await emitirNotaDaFatura(fatura.id)
    await esperar()
  }

  const faturasDe = async (contratoId: string) =>
    (await ler<Fatura>('faturas'))
      .filter(uma => uma.contratoId === contratoId && uma.status === 'Emitida')
      .sort((a, b) => (a.competencia ?? '').localeCompare(b.competencia ?? ''))

  async function cobrarAMais(contratoId: string, valorCentavos: number, descricao: string, aQuem = '') {
    const { contratos, clientes } = await cadastros()
    const { clienteId: deAgora, empresaId } = contratos.find(({ id }) => id === contratoId)!
    const clienteId = clientes.find(({ nome }) => nome === aQuem)?.id ?? deAgora
    const corpo = { clienteId, empresaId, contratoId, descricao, valorCentavos, competencia: hoje().slice(0, 7) }
    const resultado = await emitirUmaFatura({
      ...{ tipo: 'avulsa', adicional: true, idempotencia: novaChaveDeIdempotencia(), justificativa: MOTIVO },
      corpo: { ...corpo, dataVencimento: somarDias(hoje(), 15), status: 'Emitida' },
    })
    await esperar()
    if (!resultado.faturaId) throw new Error(resultado.texto)
  }

  async function abater({ id }: Fatura, valorCentavos: number, motivo: string) {
    const nota = { valorCentavos, motivo, descricao: MOTIVO, competencia: hoje().slice(0, 7) }
    await acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: id, nota, chave: novaChaveDeIdempotencia() })
    await esperar()
  }

  /** O que ela tinha em notas de crédito lança-se outra vez na que sair no lugar dela, como a resposta manda. */
  const porRelancar: { contratoId: string; competencia: Mes; creditoCentavos: number; recebidoCentavos: number }[] = []

  async function cancelar({ id: faturaId, contratoId = '', competencia = '', adicional, valorCentavos = 0 }: Fatura) {
    await reabrir(competencia)
    const notas = (await ler<NotaFiscalServico>('notas_fiscais')).filter(uma => uma.faturaId === faturaId)
    for (const { id, situacao } of notas)
      if (situacao === 'autorizada') await pedirCancelamentoDaNfse(id, 'O cliente pediu outra')
    await esperar()
    const { texto } = await acaoDaFatura({ acao: 'cancelar', faturaId, motivo: 'O cliente pediu outra' })
    await esperar()
    const [, credito = ''] = /tinha (R\$\s[\d.,]+\d) em notas de crédito: .* lance-as de novo/.exec(texto) ?? []
    const [, recebido = ''] = /Os (R\$\s[\d.,]+\d) que ela tinha recebido saíram das contas/.exec(texto) ?? []
    if (adicional) await cobrarAMais(contratoId, valorCentavos, 'No lugar de outra')
    const dela = { creditoCentavos: centavosDe(credito), recebidoCentavos: centavosDe(recebido) }
    if (!adicional && (credito || recebido)) porRelancar.push({ contratoId, competencia, ...dela })
  }

  async function relancar() {
    for (const um of porAbater.splice(0)) await abaterNaPrimeira(um.contratoId, um.valorCentavos)
    for (const um of porRelancar.splice(0)) {
      const achar = async () =>
        (await faturasDe(um.contratoId)).find(
          ({ competencia, adicional }) => competencia === um.competencia && !adicional,
        )
      const nova = await achar()
      if (!nova) porRelancar.push(um)
      else if (um.creditoCentavos) await abater(nova, um.creditoCentavos, 'glosa')
      const comCredito = await achar()
      if (comCredito && um.recebidoCentavos)
        await receber(comCredito, hoje(), Math.min(um.recebidoCentavos, saldoDaFatura(comCredito)))
    }
  }

  /** Do que já se pagou não se abate nada: fica para a primeira fatura que ainda se deva. */
  const porAbater: { contratoId: string; valorCentavos: number }[] = []
  async function abaterNaPrimeira(contratoId: string, valorCentavos: number) {
    const emAberto = (await faturasDe(contratoId)).find(uma => saldoDaFatura(uma) > valorCentavos)
    if (emAberto) await abater(emAberto, valorCentavos, 'erro')
    else porAbater.push({ contratoId, valorCentavos })
  }

  /** "Receber", com o que entrou no banco. */
  async function receber(fatura: Fatura, em: Dia, valorCentavos: number) {
    const dinheiro = { em, valorCentavos, saldoVistoCentavos: saldoDaFatura(fatura), contaBancariaId: 'banco' }
    await acaoDaFatura({ acao: 'receber', faturaId: fatura.id, chave: novaChaveDeIdempotencia(), ...dinheiro })
    await esperar()
  }

  const mesesDitos = (frase: string): Mes[] =>
    [...frase.matchAll(/(\d\d)\/(\d{4})/g)].map(([, mes, ano]) => `${ano}-${mes}`)

  const doMes = async (contratoId: string, frase: string) => {
    const meses = mesesDitos(frase)
    return (await ler<Fatura>('faturas')).filter(
      uma => uma.contratoId === contratoId && faturaEmitidaOuPaga(uma) && meses.includes(uma.competencia ?? ''),
    )
  }

  /** Faz o que cada frase manda, e só isso. Responde as que só o cliente pode esclarecer. */
  async function obedecer(contratoId: string, frases: readonly string[]): Promise<string[]> {
    const porEsclarecer: string[] = []
    for (const frase of frases) {
      const [, falta, aQuem] =
        /faltam (R\$\s[\d.,]+\d)\. Cobre-os(?: a (.+))? como faturamento adicional/.exec(frase) ?? []
      const sobra = /valor de antes, (R\$\s[\d.,]+\d) a mais: abata-os/.exec(frase)?.[1]
      if (falta) await cobrarAMais(contratoId, centavosDe(falta), 'Diferença de reajuste', aQuem)
      else if (/em nome do anterior: cancele o que se emitiu/.test(frase))
        for (const fatura of await doMes(contratoId, frase)) await cancelar(fatura)
      else if (sobra) {
        const emitidas = (await doMes(contratoId, frase)).filter(({ adicional }) => !adicional)
        const umaBasta = emitidas.find(uma => saldoDaFatura(uma) >= centavosDe(sobra))
        if (umaBasta) await abater(umaBasta, centavosDe(sobra), 'erro')
        else for (const fatura of emitidas) await cancelar(fatura)
      } else porEsclarecer.push(frase)
    }
    return porEsclarecer
  }

  return {
    ...{
      cadastros,
      assinar,
      mudarContrato,
      reajustar,
      fecharPosto,
      notificar,
      encerrar,
      medir,
      corrigirMedicoes,
      fecharOMes,
      emitir,
      emitirNotas,
      obedecer,
      cobrarAMais,
      cancelar,
      receber,
      abater,
      abaterNaPrimeira,
      faturasDe,
    },

    /** O que já se sabe que se deve ao cliente, à espera de uma fatura em que se abata. */
    porAbaterDe: (contratoId: string) => somaDe(porAbater, um => (um.contratoId === contratoId ? um.valorCentavos : 0)),

    /** Fecha-se a folha, e "Lançar no Contas a Pagar". Responde quanto custou cada um. */
    async pagarAFolha(mes: Mes, dia: Dia): Promise<Map<string, number>> {
      const id = await casa.fecharFolha(mes, 'e', dia)
      const fechada = (await lerComLinhas(casa.banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, id))!
      const nomeDoPosto = new Map((await ler<Posto>('postos')).map(um => [um.id, um.nome]))
      const pedido = {
        fechada,
        fechadas: [],
        lote: null,
        quem: POR,
        nomeDoPosto,
        nomeDaEmpresa: () => 'Guarda Serviços',
      }
      const feito = await lancarNoContasAPagar({ ...pedido, confirmar: async () => true })
      if (!feito?.deuCerto) throw new Error(`A folha de ${mes} não se lançou: ${feito?.frase}`)
      await esperar()
      return new Map(fechada.linhas.map(({ funcionarioId, r }) => [funcionarioId, r.custoTotal]))
    },

    contestar: (faturaId: string, valorCentavos: number) =>
      updateItem('faturas', faturaId, {
        contestacao: { em: hoje(), por: POR, motivo: 'Faltou um porteiro', valorCentavos },
      }),
    resolver: ({ id, contestacao }: Fatura) =>
      updateItem('faturas', id, { contestacao: { ...contestacao, resolvidaEm: agoraEmISO(), resolvidaPor: POR } }),

    /** O cliente aceita pelo link a proposta que se lhe mandou, e dela nasce o contrato, com o dia que ele diz. */
    async vender(clienteId: string, local: string, totalMensalCentavos: number, inicio: Dia): Promise<string> {
      const [propostaId, token] = [novoId(), 'a1'.repeat(20)]
      const { d: dados, r: resultado } = dadosDeTeste()
      const item = {
        modo: 'pessoas',
        jornada: '12x36',
        horaInicio: '07:00',
        horaFim: '19:00',
        cargo: 'Porteiro',
        quantidade: 2,
      }
      const papel = { itens: [item], estrutura: [], inicioVigencia: inicio.slice(0, 7), empresaId: 'e', clienteId }
      const enviado = {
        ...papel,
        dados: { ...dados, local },
        resultado,
        marca: {},
        em: agoraEmISO(),
        apresentacao: deckPadrao(),
      }
      await gravar(`propostas/${propostaId}`, {
        ...{ numero: `2027/${propostaId}`, status: 'Enviada', tokenPublico: token, clienteId, criadoEm: new Date() },
        ...{ valores: { totalMensalCentavos, enviadaEm: hoje() }, papelEnviado: JSON.parse(JSON.stringify(enviado)) },
      })
      const resposta = { acao: 'aceitar', nome: 'Dora Lima', cargo: '', enviadaEm: enviado.em } as const
      await propostaPublica({ ...resposta, orgId: AMBIENTE_DE_TESTE, propostaId, token })
      const { contratoId } = await gerarContrato({ propostaId, inicio })
      await esperar()
      return contratoId
    },
  }
}
