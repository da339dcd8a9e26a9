/*
 * Checks an entrada and builds the XML of the S-2230 from it. montarS2230 first runs the checks on
 * context, CPF, matrícula and leave, which note their pendências in one shared coletor, and then
 * hands that coletor to montarComPendencias with the function that writes the event. The entrada
 * may carry a start, an end or both, and each half becomes its own group in the XML.
 * primeiroDiaParaInformar is also used outside, to know how long a draft has to wait.
 */
import {
  FERIAS,
  MANDATO_SINDICAL,
  MOTIVOS_QUE_SOMAM_15_DIAS,
  QUEM_PAGA_NO_MANDATO,
  SEM_REMUNERACAO,
} from '@/cadastro/esocial/codigosDeAfastamento'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { cnpjValido, cpfValido } from '@/data/texto/documento'
import { conferirMatricula } from '../admissao/conferirContrato'
import { fraseDoCpfInvalido } from '../admissao/dadosPessoais'
import { elementoDeTexto } from '../admissao/textoLivre'
import { dataDoCampo } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem } from '../montagem/resultado'
import { limparTexto } from '../montagem/textoDoCampo'
import { type ElementoXml, elementoXml } from '../montagem/xml'
import type { EntradaDoAfastamento, InicioDoAfastamento } from './entradaDoAfastamento'

/** Só as férias e a prorrogação da licença-maternidade se informam antes de começar. */
const DIAS_DE_ANTECEDENCIA: Partial<Record<string, number>> = { [FERIAS]: 60, 18: 120 }

/**
 * Codes outside the table get zero days, so they are informed from the start day on. A vacation
 * starting on 2024-03-01 can be informed from 2024-01-01, 60 days before.
 */
export const primeiroDiaParaInformar = ({ dtIniAfast, codMotAfast }: InicioDoAfastamento): Dia =>
  somarDias(dtIniAfast, -(DIAS_DE_ANTECEDENCIA[codMotAfast] ?? 0))

/**
 * Problems that block the event go through `impede`; the early date is a mere `atencao`, because
 * the event can be approved now and wait in the queue.
 */
function conferirAfastamento(coletor: ColetorDePendencias, entrada: EntradaDoAfastamento): void {
  const { inicio, fim, funcionarioId } = entrada
  const naCentral = localDaCorrecao.central('pessoas')
  const impede = (chave: string, frase: string, onde = naCentral) => coletor.impede(`afastamento.${chave}`, frase, onde)
  if (!inicio && !fim) impede('datas', 'O afastamento não tem início nem término.')
  // An entrada with just the end stops here: the rules below all read the start, which went in
  // another event.
  if (!inicio) return
  const { dtIniAfast, codMotAfast, perAquis, observacao, cnpjSind, infOnusRemun = '' } = inicio
  // Start and end on the same day pass, as a leave of one day.
  if (fim && fim.dtTermAfast < dtIniAfast) impede('fim', 'O término do afastamento vem antes do início.')
  // The text is tested after limparTexto, so one that the cleaning empties counts as missing.
  if (codMotAfast === SEM_REMUNERACAO && !limparTexto(observacao))
    impede('observacao', 'Na licença não remunerada o governo pede o motivo por escrito.')
  if (codMotAfast === FERIAS && !ehDiaIso(perAquis?.dtInicio))
    impede('perAquis', 'Falta o período aquisitivo das férias.', localDaCorrecao.ficha(funcionarioId, 'ferias'))
  // Object.hasOwn looks at the table's own keys, so an inherited name such as 'toString' is not
  // taken for a valid payer. A missing value became '' in the destructuring above.
  if (codMotAfast === MANDATO_SINDICAL && !(cnpjValido(cnpjSind) && Object.hasOwn(QUEM_PAGA_NO_MANDATO, infOnusRemun)))
    impede('mandato', 'No mandato sindical o governo pede o CNPJ válido do sindicato e quem paga a remuneração.')
  const desde = primeiroDiaParaInformar(inicio)
  if (desde > hoje())
    coletor.atencao(
      'afastamento.futuro',
      `O governo só aceita este afastamento a partir de ${diaBr(desde)}: aprovado, ele espera na fila até esse dia.`,
      naCentral,
    )
}

/**
 * The eSocial layout is a fixed sequence, so the order of these elements matters: a new one has to
 * go in its place, not at the end.
 */
function grupoDoInicio(inicio: InicioDoAfastamento): ElementoXml {
  const { codMotAfast, perAquis, cnpjSind, infOnusRemun } = inicio
  // infoMesmoMtv and tpAcidTransito are passed on just for the codes in this list. For the others
  // null goes in, whatever the entrada says.
  const deSaude = MOTIVOS_QUE_SOMAM_15_DIAS.includes(codMotAfast)
  return elementoXml('iniAfastamento', [
    elementoXml('dtIniAfast', dataDoCampo(inicio.dtIniAfast, 'dtIniAfast')),
    elementoXml('codMotAfast', codMotAfast),
    elementoXml('infoMesmoMtv', deSaude ? inicio.infoMesmoMtv : null),
    elementoXml('tpAcidTransito', deSaude ? inicio.tpAcidTransito : null),
    elementoDeTexto('observacao', inicio.observacao, 255),
    perAquis
      ? elementoXml('perAquis', [elementoXml('dtInicio', perAquis.dtInicio), elementoXml('dtFim', perAquis.dtFim)])
      : null,
    cnpjSind
      ? elementoXml('infoMandSind', [elementoXml('cnpjSind', cnpjSind), elementoXml('infOnusRemun', infOnusRemun)])
      : null,
  ])
}

const POR_INICIATIVA_DO_EMPREGADOR = '1'

export function montarS2230(entrada: EntradaDoAfastamento, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const { funcionarioId, cpf, matricula, inicio, fim } = entrada
  const coletor = new ColetorDePendencias(entrada)
  conferirContextoDaMontagem(contexto, coletor, 'trab')
  if (!cpfValido(cpf))
    coletor.impede('pessoa.cpf', fraseDoCpfInvalido(cpf), localDaCorrecao.ficha(funcionarioId, 'cpf'))
  conferirMatricula(coletor, matricula, funcionarioId)
  // Without a start, the code compared below falls back to '', so the rectification of an end does
  // not carry infoRetif.
  conferirAfastamento(coletor, entrada)
  // O governo quer saber de quem partiu a retificação que pode trocar doença por acidente.
  const comOrigem = contexto.retificacao && MOTIVOS_QUE_SOMAM_15_DIAS.includes(inicio?.codMotAfast ?? '')
  // The XML is assembled inside a function, not before the call, so montarComPendencias has the
  // pendências in hand before any field is written.
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtAfastTemp', especie: 'trab' }, [
      elementoXml('ideVinculo', [elementoXml('cpfTrab', cpf), elementoXml('matricula', matricula)]),
      elementoXml('infoAfastamento', [
        inicio && grupoDoInicio(inicio),
        comOrigem ? elementoXml('infoRetif', [elementoXml('origRetif', POR_INICIATIVA_DO_EMPREGADOR)]) : null,
        fim && elementoXml('fimAfastamento', [elementoXml('dtTermAfast', dataDoCampo(fim.dtTermAfast, 'dtTermAfast'))]),
      ]),
    ]),
  )
}
