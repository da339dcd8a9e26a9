import { codigoDeAfastamentoDoMotivo } from '@/cadastro/esocial/codigosDeAfastamento'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { type Ausencia, ausenciasPorDia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import {
  afastamentoPeloInss,
  normalizarPeriodo,
  type PeriodoNormalizado,
  periodoNaData,
} from '@/escalas/jornada/escalaZerada'
import { diaEmQueFoiEncerrada, lotacaoValiaEm } from '@/escalas/jornada/lotacao'
import { lotacoesVividas, SEM_FIM } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, PeriodoZerado } from '@/escalas/tipos'
import { DIAS_ENTRE_O_POSTO_E_O_AFASTAMENTO } from '@/escalas/zerar/planoDeZerar'

const daLicenca = ({ motivo }: PeriodoZerado): boolean => motivo === 'maternidade' || afastamentoPeloInss(motivo)

interface Licenca extends PeriodoNormalizado {
  /** Os dias que a empresa paga não têm escala zerada. */
  atestado?: true
}

/** Da pessoa, venham de que lotação vierem: a que já tinha deixado não recebe o que se lança depois de ela voltar. */
function licencasDe(lotacoes: readonly Lotacao[], ausencias: readonly Ausencia[]): Licenca[] {
  const periodos = lotacoes.flatMap(({ escalaZerada }) => escalaZerada ?? []).filter(daLicenca)
  const licencas: Licenca[] = periodos.flatMap(periodo => normalizarPeriodo(periodo) ?? [])
  const doentes = ausencias.filter(({ motivo }) => codigoDeAfastamentoDoMotivo(motivo))
  const dias = [...ausenciasPorDia(doentes).keys()].filter(dia => !periodoNaData(periodos, dia)).sort()
  for (const dia of dias) {
    const ultima = licencas.at(-1)
    if (ultima?.atestado && ultima.fim === somarDias(dia, -1)) ultima.fim = dia
    else licencas.push({ inicio: dia, fim: dia, atestado: true })
  }
  return licencas.sort((a, b) => compararTexto(a.inicio, b.inicio))
}

/**
 * Quem se tirou do posto por estar doente, ferido ou de licença-maternidade recebe, até voltar, o que recebia lá: CLT, art. 393, e Lei
 * 8.213, art. 60, § 3º. Quem tem outro posto, ou o terá, só conta até ao último dia da licença; os outros, até ao fim desse mês, se ela
 * passou dos dias da empresa.
 */
export function postosDeixadosNaLicenca(
  lotacoes: readonly Lotacao[],
  pessoa: { id: string },
  ausencias: readonly Ausencia[] = [],
): (dia: Dia, temOutro: boolean) => string[] {
  const dela = lotacoes.filter(({ funcionarioId }) => funcionarioId === pessoa.id)
  const comPosto = lotacoesVividas(dela).filter(({ postoId }) => postoId)
  const licencas = comPosto.some(diaEmQueFoiEncerrada) ? licencasDe(dela, ausencias) : []
  if (!licencas.length) return () => []
  const postosEm = (dia: Dia) => comPosto.flatMap(lotacao => (lotacaoValiaEm(lotacao, dia) ? lotacao.postoId : []))

  /**
   * Quem sai do posto pouco antes de se afastar já não estava bem, e uma licença pode seguir-se a outra; mas o que se recebe é do último
   * posto em que se trabalhou.
   */
  function licencaDeQuemSaiu(saiu: Dia): Licenca | undefined {
    const deixados = postosEm(somarDias(saiu, -1))
    const trabalhouNoutro = (desde: Dia, ate: Dia) =>
      datasDoPeriodo(desde, ate).some(dia => postosEm(dia).some(posto => !deixados.includes(posto)))
    let licenca: Licenca | undefined
    for (const seguinte of licencas) {
      const { inicio, fim, atestado } = seguinte
      if (fim && fim < saiu) continue
      const desde = licenca ? (licenca.fim ?? SEM_FIM) : saiu
      const seguida = atestado
        ? somarDias(inicio, -1) <= desde
        : somarDias(inicio, -DIAS_ENTRE_O_POSTO_E_O_AFASTAMENTO) < desde
      if (inicio < saiu || (seguida && !postosEm(inicio).length && !trabalhouNoutro(desde, inicio))) licenca = seguinte
    }
    return licenca
  }
  const deixados = comPosto.flatMap(lotacao => {
    const saiu = diaEmQueFoiEncerrada(lotacao)
    const licenca = saiu && licencaDeQuemSaiu(saiu)
    return licenca ? { postoId: lotacao.postoId, saiu, ate: licenca.fim ?? SEM_FIM, curta: licenca.atestado } : []
  })
  return (dia, temOutro) => {
    const noDia = deixados.flatMap(({ postoId, saiu, ate, curta }) => {
      const desde = temOutro || curta ? dia : `${dia.slice(0, 7)}-01`
      return saiu <= dia && desde <= ate ? postoId : []
    })
    return noDia.length ? [...noDia, ...postosEm(dia)] : noDia
  }
}
