/*
 * Replays the movements of one caixa in order to derive its balance. linhasDoCaixa carries the
 * running saldo from line to line, diferencaDe says how far an opening, count or acerto departs
 * from what was expected, and the judge from criarJuiz decides whether that departure enters the
 * balance, waits or was replaced. estadoDoCaixa wraps the lines with totals and warnings, and the
 * last two functions read that state for the stored copy and the summary of a day. Nothing is kept
 * between calls, so a new movement or approval means replaying everything.
 */
import type { Dia } from '@/data/calendario/dias'
import { soma } from '@/data/empresa/somaDe'
import { formatarCentavos as brl } from '@/data/texto/dinheiro'
import type { SaldoDaConta } from '../contas/tipos'
import { conferirAprovador } from './contagem'
import { type ParametrosDoCaixa, precisaAprovacao } from './parametros'
import {
  type ContagemDoCaixa,
  type EstadoDoCaixa,
  type LinhaDoCaixa,
  type MovimentoDeCaixa,
  saiDaGaveta,
} from './tipos'

const APROVOU_O_PROPRIO =
  'A aprovação foi assinada por quem fez o lançamento — quem conta não aprova a própria diferença.'
const ANTES_DA_ABERTURA = 'Movimento antes da abertura do caixa — o saldo inicial nunca foi declarado.'
export const DIFERENCA_SUBSTITUIDA =
  'Substituída por um lançamento mais novo, que já traz esta diferença: só ele se aprova.'

/**
 * The day a movement belongs to comes first and the time of entry only breaks ties, so a
 * back-dated entry moves up to its day and shifts the saldo of the lines after it.
 */
const naOrdem = (a: MovimentoDeCaixa, b: MovimentoDeCaixa) => a.dia.localeCompare(b.dia) || a.em.localeCompare(b.em)
const positivos = (valores: number[]) => soma(valores.filter(valor => valor > 0))
/**
 * Gives a magnitude: [-3_00, 2_00] yields 3_00.
 */
const negativos = (valores: number[]) => positivos(valores.map(valor => -valor))
const valorDoAcerto = ({ sentido, valorCentavos }: MovimentoDeCaixa) =>
  sentido === 'falta' ? -valorCentavos : valorCentavos

interface Diferenca {
  centavos: number
  aviso?: string
  /** O aviso enquanto espera, se não há outro. */
  espera?: string
}

/**
 * saldo is the running balance just before this movement. Null means the type carries no
 * difference to judge and its value moves the balance directly.
 */
function diferencaDe(movimento: MovimentoDeCaixa, saldo: number): Diferenca | null {
  const { tipo, valorCentavos, motivo, contadoCentavos = 0, esperadoCentavos = 0 } = movimento
  if (tipo === 'abertura')
    return {
      centavos: valorCentavos - saldo,
      aviso: motivo ? undefined : 'Reabertura sem motivo — o motivo é o que explica o número novo.',
      espera: `Reabertura de ${brl(valorCentavos)} esperando aprovação (diferença de ${brl(valorCentavos - saldo)}).`,
    }
  if (tipo === 'contagem') {
    const retroativo = `O sistema dizia ${brl(esperadoCentavos)} na hora da contagem e hoje dá ${brl(saldo)} para o mesmo instante — houve lançamento com data retroativa depois dela.`
    // The difference uses the expected value recorded at the count, not today's saldo. Expected
    // 100_00 and counted 90_00 stays -10_00 even if a back-dated payment of 10_00 now makes the
    // saldo 90_00; once accepted, the line lands on 80_00 and carries the notice.
    return { centavos: contadoCentavos - esperadoCentavos, aviso: esperadoCentavos === saldo ? undefined : retroativo }
  }
  if (tipo !== 'acerto') return null
  const centavos = valorDoAcerto(movimento)
  return {
    centavos,
    aviso: motivo ? undefined : 'Acerto sem motivo — acerto sem porquê é sobrescrita disfarçada.',
    espera: `Acerto de ${brl(centavos)} esperando aprovação.`,
  }
}

type Efeito = Omit<LinhaDoCaixa, 'movimento' | 'saldoDepoisCentavos'>

/** Devolve quem julga cada diferença pelas aprovações do caixa. */
function criarJuiz(movimentos: readonly MovimentoDeCaixa[], params: ParametrosDoCaixa) {
  // A Map keeps the last value set for a key, so the reversal makes the first approval win when
  // several point to the same refId.
  const aprovacoes = new Map(
    movimentos
      .filter(({ tipo }) => tipo === 'aprovacao')
      .map(uma => [uma.refId, uma] as const)
      .reverse(),
  )
  // A contagem acha de novo a falta que esperava, e o acerto do mesmo valor a repete: ela sairia do saldo duas vezes.
  const foiSubstituida = ({ tipo, em }: MovimentoDeCaixa, centavos: number) =>
    movimentos.some(
      outro =>
        outro.em > em &&
        (outro.tipo === 'contagem' ||
          (outro.tipo === 'acerto' && tipo !== 'acerto' && valorDoAcerto(outro) === centavos)),
    )

  return (movimento: MovimentoDeCaixa, { centavos, aviso, espera }: Diferenca): Efeito => {
    const aceita = { efeitoCentavos: centavos, diferencaCentavos: centavos, pendente: false, aviso }
    const { limiteAprovacaoCentavos = params.limiteAprovacaoCentavos } = movimento
    if (!precisaAprovacao(centavos, { ...params, limiteAprovacaoCentavos })) return aceita
    const aprovacao = aprovacoes.get(movimento.id)
    const assinatura = aprovacao && { aprovador: aprovacao.responsavel, aprovadorUid: aprovacao.responsavelUid }
    // The spread leaves the movement's own responsavel beside the approver, so conferirAprovador
    // compares the two.
    if (assinatura && conferirAprovador({ ...movimento, ...assinatura }).ok)
      return { ...aceita, aprovadoPor: assinatura.aprovador }
    // Comes after the approval test: a difference that another person approved keeps its effect
    // even if a newer count exists.
    if (foiSubstituida(movimento, centavos))
      return { ...aceita, efeitoCentavos: 0, substituida: true, aviso: DIFERENCA_SUBSTITUIDA }
    return { ...aceita, efeitoCentavos: 0, pendente: true, aviso: aprovacao ? APROVOU_O_PROPRIO : (aviso ?? espera) }
  }
}

function linhasDoCaixa(movimentos: readonly MovimentoDeCaixa[], params: ParametrosDoCaixa) {
  const julgar = criarJuiz(movimentos, params)
  const lancados = movimentos.filter(({ tipo }) => tipo !== 'aprovacao')
  const abertura = lancados.find(({ tipo }) => tipo === 'abertura')
  // Movements before the first opening are cut from the replay; approvals were removed earlier, so
  // they don't count in deFora.
  const deFora = abertura ? lancados.indexOf(abertura) : 0
  let saldo = 0
  const linhas = lancados.slice(deFora).map((movimento): LinhaDoCaixa => {
    // The first opening isn't judged: its whole value becomes the starting balance. Opening
    // 100_00, payment 30_00, then a count of 68_00 against 70_00 expected: -2_00 is within a limit
    // of 5_00, and the saldo ends at 68_00.
    const diferenca = movimento !== abertura && diferencaDe(movimento, saldo)
    const efeito: Efeito = diferenca
      ? julgar(movimento, diferenca)
      : {
          efeitoCentavos: saiDaGaveta(movimento.tipo) ? -movimento.valorCentavos : movimento.valorCentavos,
          pendente: false,
          aviso: abertura ? undefined : ANTES_DA_ABERTURA,
        }
    saldo += efeito.efeitoCentavos
    return { movimento, ...efeito, saldoDepoisCentavos: saldo }
  })
  return { linhas, deFora, saldo }
}

function comoContagem({ movimento, diferencaCentavos = 0, pendente, aprovadoPor }: LinhaDoCaixa): ContagemDoCaixa {
  const { em, dia, responsavel, esperadoCentavos = 0, contadoCentavos = 0 } = movimento
  return { em, dia, responsavel, esperadoCentavos, contadoCentavos, diferencaCentavos, pendente, aprovadoPor }
}

export function estadoDoCaixa(
  contaId: string,
  movimentos: readonly MovimentoDeCaixa[],
  params: ParametrosDoCaixa,
): EstadoDoCaixa {
  // The filter yields a new array, so the sort doesn't reorder the caller's; the judge and the
  // replay both rely on this order.
  const { linhas, deFora, saldo } = linhasDoCaixa(movimentos.filter(um => um.contaId === contaId).sort(naOrdem), params)
  // A reopening still waiting, or replaced, doesn't count, so aberturaEm stays at the last
  // accepted one.
  const abertura = linhas.findLast(
    ({ movimento, pendente, substituida }) => movimento.tipo === 'abertura' && !pendente && !substituida,
  )
  const contagem = linhas.findLast(({ movimento }) => movimento.tipo === 'contagem')
  const pendentes = linhas.filter(({ pendente }) => pendente)
  // Pending and replaced lines enter as 0, so faltas and sobras hold only differences that moved
  // the balance.
  const aceitas = linhas.flatMap(linha => (linha.diferencaCentavos ? linha.efeitoCentavos : []))
  const teto = params.tetoCentavos
  const acimaDoTeto = teto > 0 && saldo > teto
  const avisos = [
    deFora &&
      `${deFora} lançamento(s) anteriores à abertura ficaram FORA do saldo — a abertura declara o dinheiro que estava na gaveta e zera o que veio antes.`,
    !abertura &&
      linhas.length &&
      'Este caixa tem movimento mas nunca foi aberto: o saldo abaixo parte de zero, que é um chute. Registre a abertura com o dinheiro que estava na gaveta.',
    saldo < 0 &&
      'O saldo derivado ficou NEGATIVO — gaveta não empresta dinheiro. Falta lançar um suprimento, ou algum valor foi lançado errado (corrija com um acerto).',
    pendentes.length &&
      `${pendentes.length} lançamento(s) esperando aprovação de outra pessoa — até lá o saldo continua sendo o do sistema, não o contado.`,
    acimaDoTeto &&
      `Há ${brl(saldo)} em dinheiro na gaveta, acima do teto de ${brl(teto)} — faça uma sangria de ${brl(saldo - teto)} para o banco.`,
  ]
  return {
    contaId,
    saldoCentavos: saldo,
    aberto: !!abertura,
    aberturaEm: abertura?.movimento.em ?? null,
    linhas,
    ultimaContagem: contagem ? comoContagem(contagem) : null,
    pendentes,
    faltasCentavos: negativos(aceitas),
    sobrasCentavos: positivos(aceitas),
    acimaDoTeto,
    avisos: avisos.flatMap(aviso => aviso || []),
  }
}

/** A cópia que fica na conta. Um lançamento retroativo não a envelhece: ela soma até o último dia lançado. */
export function saldoGuardadoDoCaixa({ saldoCentavos, linhas }: EstadoDoCaixa, dia: Dia): SaldoDaConta {
  const ultimoDia = linhas.at(-1)?.movimento.dia ?? dia
  // With the last line on day 12 and dia on day 10, the copy is dated 12; with no lines it takes
  // dia.
  return { valorCentavos: saldoCentavos, em: ultimoDia > dia ? ultimoDia : dia, origem: 'caixa' }
}

/**
 * The opening is worked backwards from the closing: effects of +50_00 and -20_00 with a closing of
 * 130_00 give 100_00. Pending lines weigh 0 here too.
 */
export function resumoDoDiaDoCaixa(estado: EstadoDoCaixa, dia: Dia) {
  const linhas = estado.linhas.filter(({ movimento }) => movimento.dia === dia)
  const efeitos = linhas.map(({ efeitoCentavos }) => efeitoCentavos)
  const fechamentoCentavos = linhas.at(-1)?.saldoDepoisCentavos ?? estado.saldoCentavos
  return {
    dia,
    aberturaCentavos: fechamentoCentavos - soma(efeitos),
    entradasCentavos: positivos(efeitos),
    saidasCentavos: negativos(efeitos),
    fechamentoCentavos,
    linhas,
    contagem: estado.ultimaContagem?.dia === dia ? estado.ultimaContagem : null,
  }
}
