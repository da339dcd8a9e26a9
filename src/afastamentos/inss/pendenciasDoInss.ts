/*
 * Works out what still has to be done about an INSS leave on a given day. The leave is in one of
 * two phases: before the alta, the stage of the benefit selects a single rule; after it, the
 * return exam and the return to work are checked together. A mismatch between the granted especie
 * and the period's motivo is added in either phase. All rules are pure functions of the same Caso,
 * and dates are compared as ISO text.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO } from '@/folha/salario/diasDaEmpresa'
import { diasContadosAte } from '@/folha/salario/fatosDeAfastamento'
import { type AcompanhamentoInss, type PeriodoDoInss, situacaoDoBeneficio } from './acompanhamento'

/**
 * chave identifies the kind of item, and grave brings it to the front of the list.
 */
export interface PendenciaDoInss {
  chave: string
  texto: string
  grave: boolean
  /** O dia com que ela entra nos prazos do DP. */
  venceEm: Dia
}

/** Depois disto, o afastamento que acabou sai das listas e dos prazos. */
export const DIAS_DE_ACOMPANHAMENTO_DEPOIS_DA_VOLTA = 60
const DIAS_DA_JANELA = 30
const DIAS_DE_ESPERA_DA_ANALISE = 30
/** Súmula 32 do TST. */
const DIAS_DO_ABANDONO = 30
const DIAS_DE_AVISO_DA_PERICIA = 7
const DIAS_PARA_PEDIR_PRORROGACAO = 15

/**
 * The start counts as day one, hence the minus one: from 2025-03-01 the 30th day is 2025-03-30.
 */
const trigesimoDiaDesde = (dia: Dia): Dia => somarDias(dia, DIAS_DA_JANELA - 1)

interface Caso {
  periodo: PeriodoDoInss
  inss: Partial<AcompanhamentoInss>
  inicio: Dia
  hoje: Dia
}

/**
 * Missing or malformed stored dates become null, so the rules treat them as not filled in.
 */
const diaOuNada = (valor: unknown): Dia | null => (ehDiaIso(valor) ? valor : null)
const uma = (chave: string, venceEm: Dia, grave: boolean, texto: string) => [{ chave, texto, grave, venceEm }]

function doPedido({ periodo: { fim, consumidoAntes = 0 }, inicio, hoje }: Caso): PendenciaDoInss[] {
  // A leave with no end yet is never the company's alone, so the request is asked for. Days spent
  // on earlier leaves for the same illness count against the company's share.
  const soDaEmpresa = fim && diasContadosAte({ inicio, consumidoAntes }, fim) <= DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO
  if (soDaEmpresa) return []
  const prazo = trigesimoDiaDesde(inicio)
  const texto =
    hoje > prazo
      ? `O benefício não foi pedido até ${diaBr(prazo)}, o 30º dia: o INSS só vai pagar do pedido em diante.`
      : `Pedir o benefício até ${diaBr(prazo)}, o 30º dia: depois disso o INSS só paga do pedido em diante.`
  return uma('pedido', prazo, hoje > prazo, texto)
}

function daAnalise({ inss, inicio, hoje }: Caso): PendenciaDoInss[] {
  // A missing periciaEm becomes the text "undefined" or "null", which is not a day and yields
  // null.
  const pericia = diaOuNada(String(inss.periciaEm).slice(0, 10))
  if (pericia && pericia < hoje)
    return uma('resultado', pericia, false, `A perícia foi em ${diaBr(pericia)}: registre o resultado.`)
  if (pericia) {
    const texto = `Perícia em ${diaBr(pericia)}, às ${inss.periciaEm?.slice(11)}: lembre a pessoa de levar os documentos.`
    // A distant examination gives nothing, not even the overdue-answer item: the wait is explained
    // by the date already set.
    return pericia <= somarDias(hoje, DIAS_DE_AVISO_DA_PERICIA) ? uma('pericia', pericia, false, texto) : []
  }
  // Due today, whatever today is, because there is no date to count from.
  if (inss.analise === 'pericia') return uma('marcar-pericia', hoje, false, 'Falta a data da perícia.')
  // Without a request date, the wait is counted from the start of the leave.
  const esperado = somarDias(diaOuNada(inss.pedidoEm) ?? inicio, DIAS_DE_ESPERA_DA_ANALISE)
  const texto = `O pedido está sem resposta há mais de ${DIAS_DE_ESPERA_DA_ANALISE} dias: consulte o andamento no INSS.`
  return hoje > esperado ? uma('sem-resposta', esperado, false, texto) : []
}

function doBeneficio({ inss, hoje }: Caso): PendenciaDoInss[] {
  const dcb = diaOuNada(inss.dcb)
  if (!dcb) return uma('sem-dcb', hoje, false, 'Falta a data em que o benefício cessa (DCB).')
  // For a DCB of 2025-05-30 the window opens on 2025-05-15.
  const abre = somarDias(dcb, -DIAS_PARA_PEDIR_PRORROGACAO)
  // Um pedido de antes da janela é o que trouxe a DCB até aqui.
  const prorrogando = (diaOuNada(inss.prorrogacaoPedidaEm) ?? '') >= abre
  // The DCB itself is still inside the benefit; the alta is demanded from the next day on.
  if (hoje > dcb)
    return prorrogando
      ? uma('resultado-da-prorrogacao', dcb, false, 'A prorrogação foi pedida: registre a nova DCB ou a alta.')
      : uma('alta', dcb, true, `O benefício cessou em ${diaBr(dcb)}: registre a alta ou a prorrogação.`)
  const texto = `O benefício cessa em ${diaBr(dcb)}: se a pessoa não puder voltar, a prorrogação se pede até lá.`
  return hoje >= abre && !prorrogando ? uma('prorrogacao', dcb, false, texto) : []
}

/**
 * A leave that ends today still counts as away.
 */
const aindaFora = ({ periodo: { fim }, hoje }: Caso) => !fim || fim >= hoje

function daNegativa(caso: Caso): PendenciaDoInss[] {
  const texto = 'O INSS negou o benefício e a pessoa segue sem salário: chame-a de volta ou acompanhe o recurso.'
  return aindaFora(caso) ? uma('negado', caso.hoje, true, texto) : []
}

/** NR-7: quem ficou 30 dias fora passa pelo médico da empresa antes de reassumir. */
function doExame({ periodo, inss, inicio, hoje }: Caso, alta: Dia): PendenciaDoInss[] {
  // The 30 days run from foraDesde, which includes the leaves this one extends, so a short
  // extension can still need the exam. A recorded result settles the matter.
  if (inss.asoResultado || alta < trigesimoDiaDesde(periodo.foraDesde ?? inicio)) return []
  const marcado = diaOuNada(inss.asoEm)
  // A booked exam asks for nothing until its day has passed.
  if (marcado)
    return hoje > marcado ? uma('resultado-do-exame', marcado, false, 'Registre o resultado do exame de retorno.') : []
  return uma(
    'exame',
    alta,
    hoje > alta,
    `Alta em ${diaBr(alta)}: marque o exame de retorno antes de a pessoa reassumir.`,
  )
}

function daVolta(caso: Caso, alta: Dia): PendenciaDoInss[] {
  const { inss, hoje } = caso
  // Nothing is asked on the day of the alta, nor once the period has ended before today, which is
  // how the return is recorded.
  if (hoje <= alta || !aindaFora(caso)) return []
  if (inss.asoResultado === 'inapto') {
    const texto = 'O INSS deu alta e o médico da empresa não liberou: sem novo benefício, o salário é da empresa.'
    return uma('inapto', alta, true, texto)
  }
  if (inss.asoResultado) return uma('volta', alta, true, 'A pessoa está apta: registre a volta na escala zerada.')
  const convocar = `A alta foi em ${diaBr(alta)} e a pessoa não voltou: convoque-a por escrito, ou registre a volta.`
  const abandono = somarDias(alta, DIAS_DO_ABANDONO)
  // Before a summons is recorded this is the item shown, and it becomes grave after 30 days;
  // abandonment is raised just for someone already summoned.
  if (!inss.convocadaEm) return uma('convocar', alta, hoje > abandono, convocar)
  const texto = `Convocada, a pessoa não voltou em ${DIAS_DO_ABANDONO} dias da alta: pode ser abandono de emprego.`
  return hoje > abandono ? uma('abandono', abandono, true, texto) : []
}

function daEspecie({ periodo, inss, hoje }: Caso): PendenciaDoInss[] {
  const texto =
    'O INSS concedeu como acidentário (B91), e o período está como doença comum: o FGTS desses dias é devido.'
  return inss.especie === 'B91' && periodo.motivo === 'inss-doenca' ? uma('especie', hoje, true, texto) : []
}

/**
 * Indexed by the stage from situacaoDoBeneficio, so a new stage without a rule here fails to
 * compile.
 */
const ANTES_DA_ALTA = {
  'a-pedir': doPedido,
  'em-analise': daAnalise,
  concedido: doBeneficio,
  negado: daNegativa,
  // Reached when the stage says ceased but no alta date is recorded; validation demands that date,
  // and the rules after the alta need it.
  cessado: () => [],
} satisfies Record<string, (caso: Caso) => PendenciaDoInss[]>

/** O que o DP tem a fazer agora neste afastamento, as graves primeiro. */
export function pendenciasDoInss(periodo: PeriodoDoInss, hoje: Dia): PendenciaDoInss[] {
  // The earlier, effective start is preferred; with no readable start there is nothing to count
  // from and the list is empty.
  const inicio = diaOuNada(periodo.inicioEfetivo) ?? diaOuNada(periodo.inicio)
  if (periodo.canceladoEm || !inicio) return []
  const caso: Caso = { periodo, inss: periodo.inss ?? {}, inicio, hoje }
  // A recorded alta takes precedence over situacao, so a benefit still marked as granted is
  // already handled as finished.
  const alta = diaOuNada(caso.inss.altaEm || periodo.altaInss)
  const daFase = alta
    ? [...doExame(caso, alta), ...daVolta(caso, alta)]
    : ANTES_DA_ALTA[situacaoDoBeneficio(caso.inss)](caso)
  // The sort is stable, so items of equal gravity keep the order in which the rules produced them.
  return [...daFase, ...daEspecie(caso)].sort((a, b) => Number(b.grave) - Number(a.grave))
}
