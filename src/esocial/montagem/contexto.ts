/*
 * Builds the envelope that eSocial events share and checks the data it depends on.
 * conferirContextoDaMontagem records each problem in the coletor instead of throwing, and
 * escreverEvento then puts the identification groups ahead of the body and serialises the whole
 * document. escreverEvento does not repeat the checks, so a caller has to run them first.
 * contextoDeEnsaio makes up a context from a company alone, so the same checks can run before
 * there is a real event.
 */
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { raizDaInscricao } from '@/data/texto/documento'
import { versaoDoLeiauteNaData } from '../eventos/leiaute'
import type { AmbienteDoEvento, OperacaoDeTabela } from '../tipos'
import { temFormaDeCnpj } from './campos'
import { FORMA_DO_ID, idDoEvento } from './idDoEvento'
import { localDaCorrecao } from './local'
import { documentoXmlDoEvento, type ElementoXml, elementoXml, type FilhosXml, namespaceDoEvento } from './xml'

/**
 * What an event needs besides its own body. The header groups come from tpAmb, procEmi, verProc,
 * retificacao and empregador, and idEvento becomes the Id attribute of the event element.
 */
export interface ContextoDaMontagem {
  ambiente: AmbienteDoEvento
  /** "1" produção, "2" produção restrita. */
  tpAmb: string
  idEvento: string
  /** A versão do leiaute em vigor. */
  pacote: string
  procEmi: string
  verProc: string
  /**
   * Not written by the header groups here; contextoDeEnsaio fills it with 'inclusao' unless told
   * otherwise.
   */
  operacaoDeTabela?: OperacaoDeTabela
  empregador: { tpInsc: number; nrInsc: string }
  /**
   * Its mere presence turns the event into a rectification: indRetif goes from "1" to "2" and
   * nrRecibo is written.
   */
  retificacao?: { nrRecibo: string }
}

/** "fechamento" é o periódico que não se retifica: o que fecha e o que reabre o mês. */
export type EspecieDoEvento = 'evtTab' | 'exclusao' | 'fechamento' | 'trab_admissao' | 'trab' | 'folha'

/**
 * Read in two places that have to agree: the header leaves out indRetif and nrRecibo for these
 * kinds, and the check refuses a retificacao given for them.
 */
const SEM_RETIFICACAO: readonly EspecieDoEvento[] = ['evtTab', 'exclusao', 'fechamento']

/** `periodo` é o que os periódicos levam no meio do grupo: `indApuracao` e `perApur`. */
function grupoIdeEvento(contexto: ContextoDaMontagem, especie: EspecieDoEvento, periodo: FilhosXml = []): ElementoXml {
  // The order of this list is the order of the elements in the XML. Without a retificacao,
  // nrRecibo gets an undefined value, which becomes null text and is skipped on writing, so a
  // first delivery carries indRetif "1" and no receipt.
  const { retificacao, tpAmb, procEmi, verProc } = contexto
  return elementoXml('ideEvento', [
    ...(SEM_RETIFICACAO.includes(especie)
      ? []
      : [elementoXml('indRetif', retificacao ? '2' : '1'), elementoXml('nrRecibo', retificacao?.nrRecibo)]),
    ...periodo,
    elementoXml('tpAmb', tpAmb),
    elementoXml('procEmi', procEmi),
    elementoXml('verProc', verProc),
  ])
}

const grupoIdeEmpregador = ({ empregador }: ContextoDaMontagem): ElementoXml =>
  elementoXml('ideEmpregador', [elementoXml('tpInsc', empregador.tpInsc), elementoXml('nrInsc', empregador.nrInsc)])

/** O documento inteiro: os dois grupos com que todo evento começa, e depois o `corpo`. */
export const escreverEvento = (
  contexto: ContextoDaMontagem,
  { raiz, especie, periodo }: { raiz: string; especie: EspecieDoEvento; periodo?: FilhosXml },
  corpo: FilhosXml,
): string =>
  documentoXmlDoEvento(namespaceDoEvento(raiz), raiz, contexto.idEvento, [
    grupoIdeEvento(contexto, especie, periodo),
    grupoIdeEmpregador(contexto),
    ...corpo,
  ])

/**
 * "1.", one digit, a dot and 19 digits, 23 characters in all. The anchors refuse any extra text
 * around the number.
 */
export const FORMA_DO_RECIBO = /^1\.\d\.\d{19}$/

export function conferirContextoDaMontagem(
  contexto: ContextoDaMontagem | null | undefined,
  coletor: ColetorDePendencias,
  especie: EspecieDoEvento,
): void {
  // Prefixes each key with "contexto." and points the correction to the central screen, on the
  // given tab when there is one.
  const impede = (chave: string, frase: string, aba?: string) =>
    coletor.impede(`contexto.${chave}`, frase, localDaCorrecao.central(aba))
  // Without a context the other checks have nothing to read, and the destructuring below would
  // throw, so this is the only problem that ends the check early. The others add up in the
  // coletor.
  if (!contexto) {
    impede('ausente', 'O servidor não informou o contexto da montagem (ambiente, Id, empregador).')
    return
  }
  const { idEvento, tpAmb, retificacao, empregador } = contexto
  // A missing Id fails too, since test turns undefined into the text "undefined", which does not
  // match the pattern.
  if (!FORMA_DO_ID.test(idEvento))
    impede('id', 'O identificador do evento (Id de 36 posições) não está no padrão do leiaute.')
  if (tpAmb !== '1' && tpAmb !== '2')
    impede('tpAmb', 'O ambiente de envio (produção ou produção restrita) não foi informado.', 'ambiente')
  // At most one of these two is recorded: for a kind that takes no rectification, the shape of the
  // receipt is not looked at.
  if (retificacao && SEM_RETIFICACAO.includes(especie))
    impede('retificacao', 'Evento de tabela e exclusão não se retificam (tabela muda por vigência).')
  else if (retificacao && !FORMA_DO_RECIBO.test(retificacao.nrRecibo))
    impede('recibo', 'A retificação precisa do recibo do evento original aceito (formato 1.X.XXXXXXXXXXXXXXXXXXX).')
  // With no empregador the first comparison is already true, so nrInsc is not read. The number may
  // be the 8-character root or all 14 characters; letters are accepted except in the last two
  // positions, and "123" is refused.
  if (empregador?.tpInsc !== 1 || !/^[0-9A-Z]{8}([0-9A-Z]{4}\d{2})?$/.test(empregador.nrInsc))
    impede('empregador', 'A inscrição do empregador (raiz do CNPJ) não veio no formato do leiaute.')
}

/** Para saber, antes de gerar, o que impediria o evento. Nulo sem um CNPJ inteiro. */
export function contextoDeEnsaio(
  empresa: Pick<Empresa, 'cnpj'> | null | undefined,
  dia: Dia = hoje(),
  operacaoDeTabela: OperacaoDeTabela = 'inclusao',
): ContextoDaMontagem | null {
  // Null tells the caller that no trial is possible, because both the Id and the employer root are
  // taken from the CNPJ.
  if (!empresa || !temFormaDeCnpj(empresa.cnpj)) return null
  // An invalid day is replaced by today, so Date.parse below gets a real date and the Id can be
  // built.
  const oDia = ehDiaIso(dia) ? dia : hoje()
  // Noon at -03:00 keeps the chosen day in the Id: 2026-05-10 becomes 15:00 UTC, and idDoEvento
  // takes three hours off, giving 20260510120000. With the sequence left at 1, trials for the same
  // employer and day share one Id.
  return {
    ambiente: 'falso',
    tpAmb: '2',
    idEvento: idDoEvento(1, empresa.cnpj, Date.parse(`${oDia}T12:00:00-03:00`)),
    pacote: versaoDoLeiauteNaData(oDia, 'falso').id,
    procEmi: '1',
    verProc: 'tarvo-ensaio',
    operacaoDeTabela,
    empregador: { tpInsc: 1, nrInsc: raizDaInscricao(1, empresa.cnpj) },
  }
}
