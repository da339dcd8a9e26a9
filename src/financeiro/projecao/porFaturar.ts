import { type Dia, type Mes, mesAnterior, mesesEntre, type Periodo } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaCancelada } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import {
  contratosAteOEncerramento,
  type EncerramentoDeContrato,
  vigoraNoMes,
} from '@/faturamento/contratos/contratoSituacao'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { valorMensalNaCompetencia } from '../margens/mesDoContrato'
import type { ProjecaoDeCaixa } from './projetarCaixa'

/** O que os contratos faturam num mês, e quanto disso ainda não tem fatura: é o que a projeção não conta. */
export interface MesDosContratos {
  mes: Mes
  valorCentavos: number
  semFaturaCentavos: number
}

export function mesesDosContratos(
  {
    contratos,
    encerramentos,
    faturas,
  }: {
    contratos: readonly Contrato[]
    encerramentos: readonly EncerramentoDeContrato[]
    faturas: readonly Fatura[]
  },
  { de, ate, empresaId }: Periodo & { empresaId?: string | null },
): MesDosContratos[] {
  const chave = (contratoId: string | undefined, mes: Mes) => `${contratoId}/${mes}`
  const faturados = new Set(
    faturas
      .filter(fatura => !faturaCancelada(fatura) && !fatura.adicional)
      .map(fatura => chave(fatura.contratoId, competenciaDaFatura(fatura))),
  )
  const ateOFim = contratosAteOEncerramento(contratos, encerramentos)
  // A fatura do mês passado pode ainda não ter saído.
  return mesesEntre(mesAnterior(de.slice(0, 7)), ate.slice(0, 7)).map(mes => {
    const doMes = ateOFim.filter(
      contrato => vigoraNoMes(contrato, mes) && passaNaEmpresa(contratoNoMes(contrato, mes).empresaId, empresaId),
    )
    const valorDe = (contrato: Contrato) => valorMensalNaCompetencia(contrato, mes).valorCentavos
    return {
      mes,
      valorCentavos: somaDe(doMes, valorDe),
      semFaturaCentavos: somaDe(
        doMes.filter(({ id }) => !faturados.has(chave(id, mes))),
        valorDe,
      ),
    }
  })
}

/** Vai com todo o alarme: quem o lê decide se adia um pagamento. */
export function faltaContar(meses: readonly MesDosContratos[], dia: Dia | null | undefined): string {
  const valorCentavos = meses.find(({ mes }) => mes === dia?.slice(0, 7))?.valorCentavos
  return valorCentavos
    ? `Falta contar o que os contratos ainda vão faturar: ${formatarCentavos(valorCentavos)} por mês.`
    : ''
}

/** Só impede o que falta mesmo depois de se faturarem os meses que acabam antes do aperto. */
export function gravidadeDoAperto(
  { diaDoAperto, faltaNoApertoCentavos }: Pick<ProjecaoDeCaixa, 'diaDoAperto' | 'faltaNoApertoCentavos'>,
  meses: readonly MesDosContratos[],
): 'impede' | 'atencao' {
  const antes = meses.filter(({ mes }) => diaDoAperto && mes < diaDoAperto.slice(0, 7))
  return faltaNoApertoCentavos > somaDe(antes, ({ semFaturaCentavos }) => semFaturaCentavos) ? 'impede' : 'atencao'
}
