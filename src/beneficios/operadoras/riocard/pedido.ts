/*
 * Turns an order into the RioCard order file (PEDIDO): one record per person with the load, an
 * optional delivery record and a trailer with the total. entradaDoPedidoRioCard builds the entry
 * and returns it with `hoje` and its own warnings and blocks; conferirPedidoRioCard takes the
 * entry and `hoje` and adds further ones; gerarPedidoRioCard writes the text. The writer checks
 * nothing, so the blocks of both earlier steps have to be looked at first. A release day that is
 * not valid is reported by the first step alone, because the entry then carries no date.
 */
import { type Dia, ehDiaIso, ehMes } from '@/data/calendario/dias'
import { diasUteisEntre } from '@/data/calendario/diasUteis'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos, textoAparado } from '@/data/texto/basico'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { diaEHoraLocal } from '../arquivoDaOperadora'
import { repetidos, soAsFrases } from '../arquivos/pessoa'
import { brancos, cabeEm, campoA, campoD, campoN, diaDoMesDeUso, doisDigitos, emLatin1 } from '../arquivos/posicional'
import type { BloqueioDoLeiaute, Conferencia, PedidoDeArquivo } from '../arquivos/tipos'
import { normalizarCodigo } from '../valores'
import { arquivoDaRioCard, LARGURA_DA_MATRICULA, NOS_DADOS_DA_RIOCARD, problemaDoComprador } from './comum'

interface Entrega {
  tipo?: string
  agencia?: string
  dataLiberacao?: Dia
}

export interface EntradaDoPedidoRioCard {
  documentoComprador: string
  itens: { matricula: string; valorCentavos: number }[]
  entrega?: Entrega
  geradoEm: Date
}

/**
 * The limit itself is accepted: a release date 6 working days away raises the warning, 7 does not.
 */
const DIAS_UTEIS_DA_LIBERACAO = 7

/**
 * Ties a message to its field in the delivery tab. No message gives an empty list, so results can
 * be spread without testing them.
 */
const daEntrega = (campo: string, texto: string | false): BloqueioDoLeiaute[] =>
  texto ? [{ texto, aba: 'entrega', campo }] : []

/**
 * Turns the typed day into a date within the month of `competencia`. Nothing typed gives an empty
 * result; an invalid day blocks; a day already past only warns and leaves the date out, so the
 * order can still go.
 */
function liberacao(
  digitado: string,
  competencia: string,
  hoje: Dia,
): { data?: Dia; aviso?: string; bloqueio?: string } {
  if (!digitado) return {}
  const dia = Number(digitado)
  // Number.isInteger turns down both 'abc', which becomes NaN, and '5.5'. The month is tested here
  // too, before diaDoMesDeUso has to work with it.
  if (!Number.isInteger(dia) || dia < 1 || dia > 31 || !ehMes(competencia))
    return {
      bloqueio: `o dia da liberação da carga "${digitado}" não é um dia do mês (1 a 31) — corrija ${NOS_DADOS_DA_RIOCARD}`,
    }
  const data = diaDoMesDeUso(competencia, dia)
  // Days are ISO text with the year first, so comparing strings follows the calendar. Today is
  // still accepted.
  if (data >= hoje) return { data }
  return {
    aviso: `o dia ${doisDigitos(dia)} da competência já passou — o arquivo vai sem data de liberação, e a RioCard libera no prazo normal (5 ou 7 dias úteis após o pagamento).`,
  }
}

export function entradaDoPedidoRioCard({ dados, cnpj, pessoas, competencia, agora }: PedidoDeArquivo) {
  const hoje = diaEHoraLocal(agora).dia
  const tipo = normalizarCodigo(dados.rioEntrega)
  const agencia = textoAparado(dados.rioAgencia)
  const { data, aviso, bloqueio } = liberacao(textoAparado(dados.rioDiaLiberacao), competencia, hoje)
  // `entrega` exists only when a type or a date was given; without either, the file has no '03'
  // record. The agency number is emptied unless the type is 'A'.
  const entrada: EntradaDoPedidoRioCard = {
    documentoComprador: cnpj,
    itens: pessoas.map(({ func, carregarCentavos }) => ({
      matricula: emLatin1(func.matricula),
      valorCentavos: carregarCentavos,
    })),
    ...((tipo || data) && { entrega: { tipo, agencia: tipo === 'A' ? agencia : '', dataLiberacao: data } }),
    geradoEm: agora,
  }
  // The raw agency number has to be noticed here, since the entry no longer carries it for types
  // other than 'A'.
  const avisos = soAsFrases([
    agencia &&
      tipo !== 'A' &&
      'o número da agência está preenchido, mas a entrega não é por retirada em agência — ele não vai no arquivo.',
    aviso,
  ])
  return { entrada, avisos, bloqueios: daEntrega('rioDiaLiberacao', bloqueio ?? false), hoje }
}

/**
 * An empty `tipo` is allowed, as a delivery may carry only a release date. Comparisons with `hoje`
 * run only on a valid ISO day, so a malformed date gets one block and not a second one about being
 * past.
 */
function conferirEntrega({ tipo, agencia = '', dataLiberacao: data }: Entrega, hoje: Dia) {
  const bloqueios = [
    ...daEntrega(
      'rioEntrega',
      !!tipo &&
        !['D', 'A'].includes(tipo) &&
        `o tipo de entrega "${tipo}" não existe: o manual só tem D (entrega domiciliar) e A (retirada na agência).`,
    ),
    ...daEntrega(
      'rioAgencia',
      tipo === 'A' &&
        !/^\d{1,4}$/.test(agencia) &&
        `a retirada na agência (A) pede o número da agência, com até 4 dígitos — preencha ${NOS_DADOS_DA_RIOCARD}`,
    ),
    ...daEntrega('rioDiaLiberacao', !!data && !ehDiaIso(data) && 'a data de liberação da carga não é uma data válida.'),
    ...daEntrega(
      'rioDiaLiberacao',
      ehDiaIso(data) && data < hoje && `a data de liberação da carga (${diaBr(data)}) já passou.`,
    ),
  ]
  const avisos = soAsFrases([
    tipo === 'D' && soDigitos(agencia) && 'a entrega domiciliar não leva agência — o número da agência foi ignorado.',
    ehDiaIso(data) &&
      data >= hoje &&
      diasUteisEntre(hoje, data) < DIAS_UTEIS_DA_LIBERACAO &&
      'a data de liberação fixada está a menos de 7 dias úteis de hoje: o manual diz que a RioCard libera a carga 5 ou 7 dias úteis depois do pagamento, e que a data só vale se for MAIOR que isso — se for menor, vale o prazo normal.',
  ])
  return { bloqueios, avisos }
}

/**
 * Uses the same inteiroPositivo per item as the '02' records, so the trailer matches the sum of
 * the loads written: 15000 and 8050 give 23050, which goes out as 0000023050.
 */
const totalDe = ({ itens }: EntradaDoPedidoRioCard): number =>
  itens.reduce((soma, { valorCentavos }) => soma + inteiroPositivo(valorCentavos), 0)

export function conferirPedidoRioCard(entrada: EntradaDoPedidoRioCard, hoje: Dia): Conferencia<BloqueioDoLeiaute> {
  const { itens, entrega = {} } = entrada
  // Repeats are searched in the registration number as campoA writes it, not as it was typed, so
  // two that become equal only inside the 15-character field are caught as well.
  const frases = soAsFrases([
    problemaDoComprador(entrada.documentoComprador),
    !itens.length && 'o pedido não tem nenhum item.',
    ...itens.flatMap(({ matricula, valorCentavos }) => [
      !matricula && 'há um item sem matrícula — a RioCard identifica a pessoa pela matrícula.',
      matricula.length > LARGURA_DA_MATRICULA &&
        `a matrícula "${matricula}" tem ${matricula.length} caracteres e o campo do arquivo tem 15 — não corto, para não confundir com outra pessoa.`,
      !cabeEm(valorCentavos, 8) &&
        `a carga da matrícula ${matricula || '(sem matrícula)'} (${decimalDosCentavos(valorCentavos).replace('.', ',')}) não cabe nas 8 posições do valor (máximo R$ 999.999,99).`,
    ]),
    ...repetidos(itens.map(({ matricula }) => campoA(matricula, LARGURA_DA_MATRICULA).trim())).map(
      ([matricula, vezes]) =>
        `a matrícula ${matricula} aparece ${vezes} vezes no pedido — a RioCard recusa ou credita em dobro; corrija a ficha.`,
    ),
    !cabeEm(totalDe(entrada), 10) &&
      'o total do pedido não cabe nas 10 posições do trailler (máximo R$ 99.999.999,99).',
  ])
  const { bloqueios, avisos } = conferirEntrega(entrega, hoje)
  // The general messages carry only `texto`; those about delivery also bring the tab and the
  // field.
  return { bloqueios: [...frases.map(texto => ({ texto })), ...bloqueios], avisos }
}

/**
 * The agency number is filled to 4 digits, so '12' goes as '0012'. With any type other than 'A'
 * those positions stay blank, even if the entry carries a number.
 */
const registroDaEntrega = ({ tipo, agencia, dataLiberacao }: Entrega): string =>
  `03${campoD(dataLiberacao)}${campoA(tipo, 1)}${tipo === 'A' && agencia ? campoN(agencia, 4) : brancos(4)}`

export function gerarPedidoRioCard(entrada: EntradaDoPedidoRioCard) {
  const totalCentavos = totalDe(entrada)
  // The sequence is fixed: items, then delivery, then the '99' trailer, since arquivoDaRioCard
  // numbers the records in the order received. An item takes 2+15+8 = 25 characters, 30 with its
  // sequence number.
  const corpo = [
    ...entrada.itens.map(
      ({ matricula, valorCentavos }) =>
        `02${campoA(matricula, LARGURA_DA_MATRICULA)}${campoN(inteiroPositivo(valorCentavos), 8)}`,
    ),
    ...(entrada.entrega ? [registroDaEntrega(entrada.entrega)] : []),
    `99${campoN(totalCentavos, 10)}`,
  ]
  return { ...arquivoDaRioCard('PEDIDO', '01.00', entrada, corpo), totalCentavos }
}
