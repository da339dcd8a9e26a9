import { type Dia, ehDiaIso, ehMes, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { BemPrevisto, LinhaPrevista, Posto } from '@/escalas/tipos'
import { descricaoDoContrato } from '@/faturamento/contratos/descricaoDoContrato'
import { INDICE_PADRAO } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { localDoPosto } from '@/faturamento/contratos/formulario/locais'
import { termosQueContinuam } from '@/faturamento/contratos/termosQueContinuam'
import type { Contrato, EstruturaDoContrato, ItemDeEstrutura } from '@/faturamento/tipos'
import { numeroDaProposta } from '../leads/propostaDoLead'
import { dimensionarPosto } from '../precos/dimensionamento'
import { custoDaEstrutura, PRAZO_PADRAO } from '../precos/estrutura'
import type { ItemDaProposta } from '../precos/tipos'
import type { Proposta } from '../propostas/tipos'
import { lerValoresPorAno, valePenaMostrarOsAnos } from '../propostas/valoresPorAno'
import { valoresAceitosPorAno } from './valoresAceitosPorAno'

export const PROPOSTA_NAO_ENCONTRADA = 'A proposta não foi encontrada. Recarregue a página e tente de novo.'

const DIA_DO_VENCIMENTO = 10
const COM_A_EQUIPE = /rádio|radio|celular|bastão|bastao|detector|lanterna|chave/i
const HORA = /^\d{1,2}:\d{2}$/

const rotuloDaProposta = ({ id, numero }: Pick<Proposta, 'id' | 'numero'>): string =>
  numeroDaProposta(String(numero ?? '').trim()) || id

export const numeroDoContrato = (proposta: Pick<Proposta, 'id' | 'numero'>): string => `C-${rotuloDaProposta(proposta)}`

/** O valor mensal com que o cliente concordou. */
export const valorMensalAceito = ({ valores, aceite }: Pick<Proposta, 'valores' | 'aceite'>): number | undefined =>
  [valores?.totalMensalCentavos, aceite?.totalMensalCentavos].map(inteiroPositivo).find(centavos => centavos > 0)

function inicioDoContrato(inicioVigencia: string | undefined, hoje: Dia, respondido?: Dia) {
  if (respondido) return { pedido: respondido, vigenciaInicio: respondido }
  const pedido = ehMes(inicioVigencia) ? `${inicioVigencia}-01` : hoje
  // O contrato se fatura sozinho todo mês: antes de começar, não há o que cobrar.
  return { pedido, vigenciaInicio: pedido > hoje ? pedido : hoje }
}

/** O papel antigo não guardava os postos nem o início: vale o da proposta. */
const inicioAceito = ({ papelEnviado, inicioVigencia }: Pick<Proposta, 'papelEnviado' | 'inicioVigencia'>) =>
  papelEnviado?.itens ? papelEnviado.inicioVigencia : inicioVigencia

/** O que só começa noutro ano nasce com o valor que o cliente aceitou para esse, e não com o do primeiro. */
function valorMensalNoInicio(
  proposta: Pick<Proposta, 'valores' | 'aceite' | 'papelEnviado' | 'inicioVigencia'>,
  hoje: Dia,
  respondido?: Dia,
): number | undefined {
  const { vigenciaInicio } = inicioDoContrato(inicioAceito(proposta), hoje, respondido)
  const porAno = valoresAceitosPorAno(proposta.papelEnviado?.dados?.porAno)
  const doAno = porAno.find(({ ano }) => ano === Number(vigenciaInicio.slice(0, 4)))
  return doAno?.mensalCentavos || valorMensalAceito(proposta)
}

/**
 * O papel que o cliente aceitou pode dar outro valor a cada ano, com a CBS e o IBS por fora. O contrato nasce com o do
 * ano em que começa, e quem o fatura tem de saber dos outros: o que sai na nota de cada ano é decisão de gente.
 */
export function valoresDosAnosAceitos({ papelEnviado }: Pick<Proposta, 'papelEnviado'>): string | null {
  const anos = lerValoresPorAno(papelEnviado?.dados?.porAno)
  if (!valePenaMostrarOsAnos(anos)) return null
  const ditos = anos.map(
    ({ ano, mensalCentavos, porFora }) =>
      `${ano}, ${formatarCentavos(mensalCentavos)} por mês${porFora.length ? `, com ${porFora.map(({ rotulo }) => rotulo).join(' e ')} por fora` : ''}`,
  )
  return `Valor de cada ano na proposta aceita: ${ditos.join('; ')}.`
}

function palavrasDoHorario(inicio: string, fim: string): string {
  const comeca = HORA.test(inicio)
  const acaba = HORA.test(fim)
  if (comeca && acaba) return `${inicio} às ${fim}`
  if (comeca) return `a partir de ${inicio}`
  return acaba ? `até ${fim}` : ''
}

/**
 * A equipe do posto. Um posto vendido pelas horas pede quem as preenche na escala; quem cobre férias e faltas está no preço,
 * mas não tem lugar nele: a agenda o cobraria todo dia.
 */
function pessoasDoItem(item: ItemDaProposta, dia: Dia | undefined): number {
  const quantidade = Number(item.quantidade) || 0
  const pessoas = item.modo === 'pessoas' ? quantidade : Math.round(quantidade * dimensionarPosto(item, dia).titulares)
  return Math.max(1, pessoas)
}

/** Como a lei e as escalas estão em `dia`, o primeiro do contrato. */
export const funcoesDaProposta = (itens: readonly ItemDaProposta[], dia?: Dia): LinhaPrevista[] =>
  itens.flatMap(item => {
    const funcao = item?.cargo?.trim()
    if (!funcao) return []
    const [escala, horaInicio, horaFim] = [item.jornada, item.horaInicio, item.horaFim].map(um => um?.trim() ?? '') as [
      string,
      string,
      string,
    ]
    const horario = [escala, palavrasDoHorario(horaInicio, horaFim)].filter(Boolean).join(' · ')
    return {
      funcao,
      quantidade: pessoasDoItem({ ...item, jornada: escala }, dia),
      escala,
      horaInicio,
      horaFim,
      horario: horario || item.turno?.trim() || '',
      ...(item.todosOsDias && { todosOsDias: true }),
      ...(item.periculosidade && { periculosidade: true }),
      ...(inteiroPositivo(item.insalubridadePct) && { insalubridadePct: inteiroPositivo(item.insalubridadePct) }),
    }
  })

export function estruturaDoContrato(
  itens: readonly ItemDeEstrutura[],
  prazoContratoMeses: number | undefined,
  propostaId: string,
): EstruturaDoContrato | undefined {
  const prazoMeses = Math.max(1, Math.round(Number(prazoContratoMeses) || PRAZO_PADRAO))
  const { linhas, investimentoCentavos, custoMensalCentavos } = custoDaEstrutura(itens, prazoMeses)
  if (!linhas.length) return undefined
  const queVoltam = linhas.filter(({ item }) => item.reaproveitavel !== false)
  return {
    itens: linhas.map(({ item }) => item),
    prazoMeses,
    investimentoCentavos,
    investimentoQueVoltaCentavos: queVoltam.reduce((soma, linha) => soma + linha.investimentoCentavos, 0),
    custoMensalCentavos,
    propostaId,
  }
}

function bemPrevisto({ tipoItem, alocacao }: ItemDeEstrutura, categoria: string, quantidade: number): BemPrevisto {
  if (tipoItem === 'consumo') return { categoria, quantidade, alocacao: 'no-posto', tipoItem, periodo: 'mes' }
  const deCostume = COM_A_EQUIPE.test(categoria) ? 'com-a-equipe' : 'no-posto'
  return { categoria, quantidade, alocacao: alocacao || deCostume, tipoItem: 'patrimoniado' }
}

export function bensPrevistosDoPosto(itens: readonly ItemDeEstrutura[]): BemPrevisto[] {
  const bens = new Map<string, BemPrevisto>()
  for (const item of itens) {
    const categoria = item.categoriaBem?.trim() || item.nome?.trim()
    const quantidade = inteiroPositivo(item.quantidade)
    if (!categoria || !quantidade) continue
    const chave = normalizarTexto(categoria).replace(/\s+/g, ' ')
    const igual = bens.get(chave)
    if (igual) igual.quantidade += quantidade
    else bens.set(chave, bemPrevisto(item, categoria, quantidade))
  }
  return [...bens.values()]
}

/** O que o cliente leu e aceitou: o que se mudou depois na proposta não chega ao contrato. */
function oQueSeAceitou({ papelEnviado: papel, ...proposta }: Proposta) {
  const { dados } = papel ?? {}
  return {
    itens: papel?.itens ?? proposta.itens ?? [],
    estrutura: papel?.estrutura ?? proposta.estrutura ?? [],
    inicioVigencia: inicioAceito({ ...proposta, papelEnviado: papel }),
    empresaId: papel?.itens ? papel.empresaId : proposta.empresaId,
    clienteId: papel?.clienteId ?? proposta.clienteId ?? '',
    lugar: (dados ? dados.local : proposta.local)?.trim() || (dados?.clienteNome ?? proposta.clienteNome)?.trim() || '',
    prazoContratoMeses: dados ? dados.prazoContratoMeses : proposta.prazoContratoMeses,
  }
}

/**
 * A proposta com o cliente que o contrato terá: quem a leu ou, se o cadastro dele se excluiu, por estar repetido, o que depois se
 * escolheu nela, ou o do lead. Vazio quando nenhum existe.
 */
export function comOClienteDoContrato<P extends Pick<Proposta, 'clienteId' | 'papelEnviado'>>(
  proposta: P,
  clienteIdDoLead: string,
  existe: (clienteId: string) => boolean,
): P {
  const { papelEnviado } = proposta
  const clienteId = [papelEnviado?.clienteId, proposta.clienteId, clienteIdDoLead].find(id => id && existe(id)) ?? ''
  return { ...proposta, clienteId, ...(papelEnviado && { papelEnviado: { ...papelEnviado, clienteId } }) }
}

/** Só escrito: um fim de vigência pararia a cobrança de um contrato que segue em frente. */
function prazoAceito(meses: number | undefined, inicio: Dia): string {
  const prazo = inteiroPositivo(meses)
  return prazo
    ? `Prazo aceito: ${pluralizar(prazo, 'mês', 'meses')}, até ${diaBr(somarDias(somarMeses(inicio, prazo), -1))}.`
    : ''
}

/** O que só quem cria o contrato sabe. */
export interface RespostasDoContrato {
  /** O primeiro dia de serviço, que já pode ter passado. */
  inicio?: Dia
  /** O posto do cliente em que o serviço continua. */
  continuaEm?: Posto | null
  /** O contrato que esse posto tinha. */
  anterior?: Contrato
  /** Quem o executa, se a proposta não o diz. */
  empresaId?: string
}

export interface ContratoEPosto {
  contrato: Omit<Contrato, 'id'>
  posto: Pick<Posto, 'nome' | 'clienteId' | 'status' | 'previstos' | 'previstoBens'>
}

function montarContratoEPosto(
  proposta: Proposta,
  quemAceitou: string,
  hoje: Dia,
  valorMensalCentavos: number,
  { inicio, continuaEm, anterior, empresaId: semProposta }: RespostasDoContrato,
): ContratoEPosto {
  const { itens, estrutura, inicioVigencia, clienteId, lugar, prazoContratoMeses, ...aceito } = oQueSeAceitou(proposta)
  const empresaId = aceito.empresaId || semProposta
  const { pedido, vigenciaInicio } = inicioDoContrato(inicioVigencia, hoje, inicio)
  const equipamentos = estruturaDoContrato(estrutura, prazoContratoMeses, proposta.id)
  const bens = bensPrevistosDoPosto(estrutura)
  const funcoes = funcoesDaProposta(itens, vigenciaInicio)
  const porAno = valoresAceitosPorAno(proposta.papelEnviado?.dados?.porAno)
  const observacao = [
    valoresDosAnosAceitos(proposta),
    porAno.length && `O contrato fatura ${formatarCentavos(valorMensalCentavos)} até o valor dele ser mudado.`,
    prazoAceito(prazoContratoMeses, pedido),
  ]
  return {
    contrato: {
      numero: numeroDoContrato(proposta),
      clienteId,
      descricao: descricaoDoContrato(rotuloDaProposta(proposta), quemAceitou),
      valorMensalCentavos,
      diaVencimento: DIA_DO_VENCIMENTO,
      ...(anterior && termosQueContinuam(anterior)),
      vigenciaInicio,
      reajusteIndice: INDICE_PADRAO,
      status: 'Ativo',
      apelidoPosto: lugar,
      funcoes,
      ...(continuaEm && { enderecos: [localDoPosto(continuaEm)] }),
      propostaOrigemId: proposta.id,
      ...(equipamentos && { estrutura: equipamentos }),
      ...(empresaId && { empresaId }),
      ...(porAno.length && { valoresAceitosPorAno: porAno }),
      ...(observacao.some(Boolean) && { observacao: observacao.filter(Boolean).join(' ') }),
    },
    posto: {
      nome: lugar || 'Posto',
      clienteId,
      status: 'Ativo',
      previstos: structuredClone(funcoes),
      ...(bens.length && { previstoBens: bens }),
    },
  }
}

/** O contrato e o posto a criar, ou a frase que diz o que falta. */
export function planoDoContrato(
  proposta: Proposta | null | undefined,
  hoje: Dia,
  respostas: RespostasDoContrato = {},
): (ContratoEPosto & { recusa?: undefined }) | { recusa: string } {
  if (!proposta?.id) return { recusa: PROPOSTA_NAO_ENCONTRADA }
  if (!ehDiaIso(hoje)) return { recusa: 'A data de hoje não foi reconhecida. Recarregue a página e tente de novo.' }
  if (!proposta.clienteId)
    return { recusa: 'Cadastre o cliente primeiro: a proposta ainda não está ligada a um cliente.' }
  const quemAceitou = proposta.aceite?.nome?.trim()
  if (proposta.status !== 'Aceita' || !quemAceitou)
    return { recusa: 'A proposta não tem o aceite do cliente registrado. Só proposta aceita vira contrato por aqui.' }
  const valor = valorMensalNoInicio(proposta, hoje, respostas.inicio)
  if (!valor)
    return { recusa: 'A proposta não tem o valor mensal aceito. Confira a proposta antes de criar o contrato.' }
  const plano = montarContratoEPosto(proposta, quemAceitou, hoje, valor, respostas)
  if (!plano.contrato.funcoes?.length)
    return { recusa: 'A proposta não tem funções (itens com cargo). Sem elas o posto nasceria vazio.' }
  return plano
}
