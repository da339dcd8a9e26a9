/*
 * Checks a termination and writes it as the S-2299 XML. The checks all report to one coletor, and
 * only then does montarComPendencias receive the function that writes the event, so the user can
 * see every problem together. Amounts stay in whole centavos until they are written. The
 * settlement and the month's other payslips share the same group of verbas.
 */
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { cnpjValido } from '@/data/texto/documento'
import { pagasAntesDoMes } from '../../mes/demonstrativos'
import { dataDoCampo, simOuNao, valorDoCampo } from '../../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../../montagem/contexto'
import { localDaCorrecao } from '../../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem } from '../../montagem/resultado'
import { type ElementoXml, elementoXml } from '../../montagem/xml'
import { NATUREZA_DO_ECONSIGNADO } from '../../rubricas/conferirRubrica'
import {
  type DemonstrativoDoMesDaSaida,
  DIAS_A_FRENTE_DO_DESLIGAMENTO,
  type EntradaDoDesligamento,
  MOTIVO_DA_TRANSFERENCIA,
  MOTIVO_DO_FALECIMENTO,
  type PagamentoDaRescisao,
  primeiroDiaDeEnvio,
} from './desligamento'
import { conferirVinculo, grupoIdeVinculo } from './identificacao'

const NAS_RUBRICAS = localDaCorrecao.central('rubricas')
/**
 * Keyed by tpRubr: 1 adds to the net amount and 2 takes from it; another or missing type counts as
 * zero in the sum.
 */
const SINAL_DO_TIPO: Readonly<Record<string, number>> = { 1: 1, 2: -1 }

/**
 * Checks that each line has a rubrica and that the lines add up to the net amount of the termo.
 * With 300000 of type 1 and 45000 of type 2 the sum is 255000, and any other liquidoCentavos is
 * reported.
 */
function conferirVerbas(coletor: ColetorDePendencias, { itens, liquidoCentavos }: PagamentoDaRescisao): void {
  const impede = (chave: string, frase: string) => coletor.impede(`desligamento.${chave}`, frase, NAS_RUBRICAS)
  for (const { verba, rotulo, codRubr, natRubr } of itens) {
    if (!codRubr) impede(`rubrica.${verba ?? rotulo}`, `Nenhuma rubrica da empresa responde por "${rotulo}".`)
    if (natRubr === NATUREZA_DO_ECONSIGNADO)
      impede(
        `econsignado.${verba}`,
        `"${rotulo}" sai por rubrica de eConsignado (9253), e o sistema não tem o contrato.`,
      )
  }
  const soma = itens.reduce((total, item) => total + item.vrRubrCentavos * (SINAL_DO_TIPO[item.tpRubr ?? ''] ?? 0), 0)
  // Compared only when no line lacks its rubrica: one without it has no type and would count as
  // zero, adding a false difference to the problem already reported. With no lines at all the sum
  // is 0.
  if (itens.every(({ codRubr }) => codRubr) && soma !== liquidoCentavos)
    impede(
      'liquido',
      `As rubricas somam ${formatarCentavos(soma)}, e o líquido do termo é ${formatarCentavos(liquidoCentavos)}: confira se cada uma é provento ou desconto.`,
    )
}

/**
 * Reads the day of assembly from the event id: 17 characters are skipped and the next eight are
 * the date, so 20240315 there becomes 2024-03-15.
 */
const diaDaMontagem = ({ idEvento }: ContextoDaMontagem) => idEvento.replace(/^.{17}(\d{4})(\d\d)(\d\d).*/, '$1-$2-$3')

function conferir(coletor: ColetorDePendencias, entrada: EntradaDoDesligamento, contexto: ContextoDaMontagem): void {
  const { mtvDeslig, dtDeslig, cnpjSucessor, pagamento, doMes = [], pagaPensao, funcionarioId } = entrada
  const naRescisao = localDaCorrecao.ficha(funcionarioId, 'desligamentoEm')
  if (entrada.semAdmissao)
    coletor.impede(
      'desligamento.admissao',
      'Falta a admissão desta pessoa: complete primeiro os dados dela.',
      localDaCorrecao.ficha(funcionarioId),
    )
  if (!mtvDeslig) coletor.impede('desligamento.motivo', 'Falta o motivo do desligamento.', naRescisao)
  // ISO days compare correctly as text. A termination on 2024-03-20 may go from 2024-03-10:
  // assembled on the 9th it gets the notice, on the 10th it does not.
  if (ehDiaIso(dtDeslig) && primeiroDiaDeEnvio(dtDeslig) > diaDaMontagem(contexto))
    coletor.atencao(
      'desligamento.futuro',
      `O eSocial só aceita o desligamento até ${DIAS_A_FRENTE_DO_DESLIGAMENTO} dias à frente: aprovado, ele espera na fila até ${diaBr(primeiroDiaDeEnvio(dtDeslig))}.`,
      naRescisao,
    )
  // Only a transfer needs the successor's CNPJ; for other reasons it is not checked here.
  if (mtvDeslig === MOTIVO_DA_TRANSFERENCIA && !cnpjValido(cnpjSucessor))
    coletor.impede('desligamento.sucessor', 'O CNPJ da empresa de destino não é válido.', localDaCorrecao.empresa(null))
  if (pagaPensao && !entrada.pensaoNoFgts)
    coletor.atencao(
      'desligamento.pensao',
      'A pessoa paga pensão, e o desligamento vai sem retenção dela no FGTS. Se a decisão judicial a manda reter, informe o percentual ou o valor no acerto de contas.',
      naRescisao,
    )
  if (pagamento && mtvDeslig === MOTIVO_DO_FALECIMENTO)
    coletor.atencao(
      'desligamento.falecimento',
      'O acerto vai a quem o recebe no lugar da pessoa: o pagamento e o imposto dele não saem daqui. O contador declara-os na EFD-Reinf (R-4010).',
      naRescisao,
    )
  // A full day is compared with a month: 2024-02-28 sorts before 2024-03 and gets the notice,
  // while 2024-03-01 sorts after it because it is longer. A null dtPgto is skipped.
  for (const { dtPgto } of doMes)
    if (dtPgto && dtPgto < dtDeslig.slice(0, 7))
      coletor.atencao(
        'ferias.pagas_no_mes_anterior',
        pagasAntesDoMes(dtPgto),
        localDaCorrecao.ficha(funcionarioId, 'ferias'),
      )
  if (pagamento) conferirVerbas(coletor, pagamento)
}

const grupoDasVerbas = (
  pagamento: PagamentoDaRescisao,
  { mtvDeslig, doMes = [] }: EntradaDoDesligamento,
): ElementoXml => {
  // The establishment and the lotação come from the settlement and serve the month's other
  // payslips too, which carry none of their own.
  const { cnpjEstab, codLotacao, concomitante } = pagamento
  // O imposto do acerto de quem morreu é de quem o recebe; o do que a pessoa recebeu em vida é dela.
  const doAcerto = mtvDeslig === MOTIVO_DO_FALECIMENTO ? 1 : 0
  // Writes one dmDev. indApurIR applies to the whole payslip, so each of its lines repeats the
  // same value.
  const demonstrativo = ({ ideDmDev, itens }: PagamentoDaRescisao | DemonstrativoDoMesDaSaida, indApurIR: number) =>
    elementoXml('dmDev', [
      elementoXml('ideDmDev', ideDmDev),
      elementoXml('infoPerApur', [
        elementoXml('ideEstabLot', [
          elementoXml('tpInsc', 1),
          elementoXml('nrInsc', cnpjEstab),
          elementoXml('codLotacao', codLotacao),
          ...itens.map(item =>
            elementoXml('detVerbas', [
              elementoXml('codRubr', item.codRubr),
              elementoXml('ideTabRubr', item.ideTabRubr),
              elementoXml('vrRubr', valorDoCampo(item.vrRubrCentavos, 'vrRubr')),
              elementoXml('indApurIR', indApurIR),
            ]),
          ),
          elementoXml('infoAgNocivo', [elementoXml('grauExp', 1)]),
          concomitante ? elementoXml('infoSimples', [elementoXml('indSimples', 3)]) : null,
        ]),
      ]),
    ])
  // The settlement comes first. The month's other payslips go with 0 even after a death, since the
  // person received those while alive.
  return elementoXml('verbasResc', [demonstrativo(pagamento, doAcerto), ...doMes.map(um => demonstrativo(um, 0))])
}

/**
 * The pendências must all be collected before montarComPendencias is called, because it is given
 * the coletor as it stands then.
 */
export function montarS2299(entrada: EntradaDoDesligamento, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias(entrada)
  conferirContextoDaMontagem(contexto, coletor, 'trab')
  conferirVinculo(coletor, entrada)
  conferir(coletor, entrada, contexto)
  const { mtvDeslig, dtDeslig, dtAvPrv, dtProjFimAPI, cnpjSucessor, pagamento } = entrada
  // Without pensaoNoFgts the three are undefined: pensAlim is written as 0, and the percentage and
  // the amount get no value.
  const { pensAlim, percAliment, vrAlimCentavos } = entrada.pensaoNoFgts ?? {}
  // The order of the elements is the schema's, so a new field must go in its own place.
  // indPagtoAPI is derived from dtProjFimAPI, which keeps the answer and the date in agreement. A
  // percentage of 30 is written as 30.00.
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtDeslig', especie: 'trab' }, [
      grupoIdeVinculo(entrada),
      elementoXml('infoDeslig', [
        elementoXml('mtvDeslig', mtvDeslig),
        elementoXml('dtDeslig', dataDoCampo(dtDeslig, 'dtDeslig')),
        elementoXml('dtAvPrv', dtAvPrv ? dataDoCampo(dtAvPrv, 'dtAvPrv') : null),
        elementoXml('indPagtoAPI', simOuNao(!!dtProjFimAPI)),
        elementoXml('dtProjFimAPI', dtProjFimAPI ? dataDoCampo(dtProjFimAPI, 'dtProjFimAPI') : null),
        elementoXml('pensAlim', pensAlim ?? 0),
        elementoXml('percAliment', percAliment ? percAliment.toFixed(2) : null),
        elementoXml('vrAlim', vrAlimCentavos ? valorDoCampo(vrAlimCentavos, 'vrAlim') : null),
        cnpjSucessor
          ? elementoXml('sucessaoVinc', [elementoXml('tpInsc', 1), elementoXml('nrInsc', cnpjSucessor)])
          : null,
        pagamento ? grupoDasVerbas(pagamento, entrada) : null,
      ]),
    ]),
  )
}
