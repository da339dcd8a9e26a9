import { codigoDeAfastamentoDaEscalaZerada } from '@/cadastro/esocial/codigosDeAfastamento'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { MotivoDeZerar, PeriodoZerado } from '@/escalas/tipos'
import type { AcaoDaEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { fimPelaVolta } from '@/escalas/zerar/planoDeZerar'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/salario/diasDaEmpresa'
import { diasContadosAte, type FatoDeAfastamento, fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import type { Ferias } from './tipos'

interface Pedido {
  ausencias: readonly Ausencia[]
  periodos: readonly (PeriodoZerado & { funcionarioId: string })[]
  ferias?: readonly Ferias[]
  /** Só os que ainda duram neste dia ou depois. */
  desde?: Dia
}

const DO_ACIDENTE = codigoDeAfastamentoDaEscalaZerada('inss-acidente')

/**
 * O afastamento que acaba na véspera: os dias novos são a prorrogação dele. O atestado que só fala de doença também prolonga o que o
 * INSS concedeu como acidente.
 */
const periodoQueProlongam = (periodos: readonly PeriodoZerado[], primeiro: Dia, motivo: MotivoDeZerar) =>
  periodos.find(
    periodo =>
      normalizarPeriodo(periodo)?.fim === somarDias(primeiro, -1) &&
      (periodo.motivo === motivo || periodo.motivo === 'inss-acidente'),
  )

/** Os afastamentos de cada pessoa, com os atestados e os períodos da escala zerada dela. */
function* deCadaPessoa({ ausencias, periodos, ferias = [], desde = '' }: Pedido) {
  const zerados = porPessoa(periodos)
  const deFerias = porPessoa(ferias)
  const deAtestado = porPessoa(ausencias)
  for (const funcionarioId of new Set([...deAtestado.keys(), ...zerados.keys()])) {
    const atestados = deAtestado.get(funcionarioId) ?? []
    const daPessoa = zerados.get(funcionarioId) ?? []
    const registros = { ausencias: atestados, periodos: daPessoa, ferias: deFerias.get(funcionarioId) }
    for (const fato of fatosDeAfastamento(registros))
      if (!fato.fim || fato.fim >= desde) yield { ...fato, funcionarioId, atestados, daPessoa }
  }
}

const primeiroDiaDoInss = ({ inicio, consumidoAntes }: FatoDeAfastamento): Dia =>
  somarDias(inicio, DIAS_DA_EMPRESA - consumidoAntes)

/** Os atestados que passaram dos dias da empresa e ainda não viraram escala zerada. */
export function afastamentosParaOInss(pedido: Pedido) {
  return [...deCadaPessoa(pedido)]
    .flatMap(fato => {
      const { funcionarioId, daPessoa, chave, codMotAfast, inicio, fim, consumidoAntes, somaCom, origem } = fato
      if (origem !== 'ausencia' || !fim) return []
      const total = diasContadosAte(fato, fim)
      if (total <= DIAS_DA_EMPRESA) return []
      const primeiroDoInss = primeiroDiaDoInss(fato)
      const doAtestado = codMotAfast === DO_ACIDENTE ? 'inss-acidente' : 'inss-doenca'
      const prolonga = periodoQueProlongam(daPessoa, primeiroDoInss, doAtestado)
      return {
        funcionarioId,
        chave,
        inicio,
        fim,
        total,
        consumidoAntes,
        mesmaDoenca: !!somaCom,
        motivo: prolonga?.motivo ?? doAtestado,
        primeiroDoInss,
        prolonga: prolonga?.id,
      }
    })
    .sort((a, b) => a.primeiroDoInss.localeCompare(b.primeiroDoInss) || a.funcionarioId.localeCompare(b.funcionarioId))
}

/**
 * Os que passaram ao INSS depois do dia em que ele os paga: só então se soube que a doença era a mesma, ou que havia outro atestado antes.
 */
export const passadosTardeAoInss = (pedido: Pedido) =>
  [...deCadaPessoa(pedido)].flatMap(fato => {
    const { funcionarioId, chave, origem, inicioLancado } = fato
    const primeiroDoInss = primeiroDiaDoInss(fato)
    const vespera = somarDias(inicioLancado, -1)
    if (origem !== 'escala_zerada' || primeiroDoInss > vespera || vespera < (pedido.desde ?? '')) return []
    const frase = `O INSS paga desde ${diaBr(primeiroDoInss)}, e o afastamento só lhe passou em ${diaBr(inicioLancado)}: os dias do meio saem no salário. Cancele o lançamento na Escala zerada e passe-o outra vez ao INSS.`
    return { funcionarioId, chave, primeiroDoInss, frase }
  })

/**
 * Os afastamentos de que ninguém disse se são a doença do anterior, quando a resposta muda o dia em que o INSS passa a pagar. Diz-se no
 * atestado, também no que já passou ao INSS; de quem só tem a escala zerada, no `periodoId`.
 */
export const afastamentosPorResponder = (pedido: Pedido) =>
  [...deCadaPessoa(pedido)].flatMap(fato => {
    const { funcionarioId, atestados, origem, atestado, periodo, inicio, semResposta } = fato
    if (!semResposta) return []
    const doAtestado = () => atestados.flatMap(({ data, grupoId }) => (grupoId?.trim() === atestado ? data : []))
    const fim = origem === 'ausencia' || !atestado ? fato.fim : doAtestado().sort().at(-1)
    const onde = atestado ? { chave: atestado } : { chave: fato.chave, periodoId: periodo?.id }
    const { consumiria, ...anterior } = semResposta
    const seriaDoInss = somarDias(primeiroDiaDoInss(fato), -consumiria)
    return { ...onde, funcionarioId, inicio, fim, anterior, seriaDoInss }
  })

/** Sem dia de volta, só se sabe quando começou. */
export const datasDoAfastamento = ({ inicio, fim }: { inicio: Dia; fim?: Dia | null }): string =>
  fim ? `de ${diaBr(inicio)} a ${diaBr(fim)}` : `desde ${diaBr(inicio)}`

type Passagem = ReturnType<typeof afastamentosParaOInss>[number]

/** O que se lança, e a frase de quando entra. Um afastamento que se prolonga é um só: para o governo, e no acompanhamento do INSS. */
export function lancamentoDaPassagem(
  { funcionarioId, motivo, mesmaDoenca, primeiroDoInss, prolonga }: Passagem,
  volta: string,
  loteId: string,
): [acao: AcaoDaEscalaZerada, aviso: string] {
  const fim = fimPelaVolta(volta)
  // Sem dia de volta, é um segundo período: ao governo não se desdiz o término do primeiro.
  if (prolonga && fim)
    return [{ acao: 'encerrar', periodoId: prolonga, fim }, `O afastamento pelo INSS vai agora até ${diaBr(fim)}.`]
  const pedido = { inicio: primeiroDoInss, fim, motivo, mesmaDoenca: mesmaDoenca || null }
  return [
    { acao: 'zerar', loteId, funcionarioIds: [funcionarioId], pedido },
    `Afastamento pelo INSS lançado na Escala zerada a partir de ${diaBr(primeiroDoInss)}.`,
  ]
}
