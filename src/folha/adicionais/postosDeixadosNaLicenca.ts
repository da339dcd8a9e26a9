import { type Dia, somarDias } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { afastamentoPeloInss, normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import { diaEmQueFoiEncerrada, lotacaoValiaEm } from '@/escalas/jornada/lotacao'
import { lotacoesVividas, SEM_FIM } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, PeriodoZerado } from '@/escalas/tipos'
import { DIAS_ENTRE_O_POSTO_E_O_AFASTAMENTO } from '@/escalas/zerar/planoDeZerar'

const daLicenca = ({ motivo }: PeriodoZerado): boolean => motivo === 'maternidade' || afastamentoPeloInss(motivo)

/** Da pessoa, venham de que lotação vierem: a que já tinha deixado não recebe o que se lança depois de ela voltar. */
const licencasDe = (lotacoes: readonly Lotacao[]) =>
  lotacoes
    .flatMap(({ escalaZerada }) => escalaZerada ?? [])
    .filter(daLicenca)
    .flatMap(periodo => normalizarPeriodo(periodo) ?? [])
    .sort((a, b) => compararTexto(a.inicio, b.inicio))

/**
 * Quem se tirou do posto por estar doente, ferido ou de licença-maternidade recebe, até voltar, o que recebia lá: CLT, art. 393, e Lei
 * 8.213, art. 60, § 3º. Quem tem outro posto, ou o terá, só conta até ao último dia da licença; os outros, até ao fim desse mês.
 */
export function postosDeixadosNaLicenca(
  lotacoes: readonly Lotacao[],
  pessoa: { id: string },
): (dia: Dia, temOutro: boolean) => string[] {
  const dela = lotacoes.filter(({ funcionarioId }) => funcionarioId === pessoa.id)
  const licencas = licencasDe(dela)
  if (!licencas.length) return () => []
  const comPosto = lotacoesVividas(dela).filter(({ postoId }) => postoId)
  const postosEm = (dia: Dia) => comPosto.flatMap(lotacao => (lotacaoValiaEm(lotacao, dia) ? lotacao.postoId : []))

  /** Quem sai do posto pouco antes de se afastar já não estava bem; e uma licença pode seguir-se a outra. */
  function afastadaAte(saiu: Dia): Dia {
    let ate = ''
    for (const { inicio, fim } of licencas) {
      if (fim && fim < saiu) continue
      const seguida = somarDias(inicio, -DIAS_ENTRE_O_POSTO_E_O_AFASTAMENTO) < (ate || saiu)
      if (inicio < saiu || (seguida && !postosEm(inicio).length)) ate = fim ?? SEM_FIM
    }
    return ate
  }
  const deixados = comPosto.flatMap(lotacao => {
    const saiu = diaEmQueFoiEncerrada(lotacao)
    return saiu ? { postoId: lotacao.postoId, saiu, ate: afastadaAte(saiu) } : []
  })
  return (dia, temOutro) => {
    const desde = temOutro ? dia : `${dia.slice(0, 7)}-01`
    const noDia = deixados.flatMap(({ postoId, saiu, ate }) => (saiu <= dia && desde <= ate ? postoId : []))
    return noDia.length ? [...noDia, ...postosEm(dia)] : noDia
  }
}
