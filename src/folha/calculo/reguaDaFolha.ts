/*
 * Builds, for one month, a function that gives each employee the union rules their pay is
 * calculated with. The month's data and its current switches are fixed once; each lookup then
 * chooses between those switches and the ones stored on the person's paid line. People with the
 * same switches share one lookup key.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import type { Biblioteca } from '@/convencoes/regua/biblioteca'
import { chavesDosInterruptores, type Interruptor, interruptoresDoMes } from '@/convencoes/regua/chaves'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import type { Mes } from '@/data/calendario/dias'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import type { Posto } from '@/escalas/tipos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'

interface MesDosSindicatos {
  cadastro: ReguaSindical
  config: ParametrosDoDp
  competencia: Mes
  postosById: ReadonlyMap<string, Posto>
  convencoes: Biblioteca
}

function reguaCom({ cadastro, config, ...mes }: MesDosSindicatos, interruptores: readonly Interruptor[]) {
  const enquadramentoSindical = chavesDosInterruptores(interruptores, mes.competencia)
  // An empty switch list gives a null regua even when cadastro is filled.
  const regua = interruptores.length ? cadastro : null
  const base = baseDosAdicionais(config)
  return {
    interruptores,
    enquadramentoSindical,
    regua,
    /** Nulo com a chave dos sindicatos desligada. */
    adicionaisDe: adicionaisPelaRegua({ ...mes, regua, base, config: { ...config, enquadramentoSindical } }),
  }
}

/** Quem já foi pago segue os interruptores com que foi pago: ligar ou desligar um não cria diferença em mês fechado. */
export function reguaDaFolha(mes: MesDosSindicatos, linhasPagas: ReadonlyMap<string, LinhaDaFolhaFechada>) {
  const deHoje = interruptoresDoMes(mes.config, mes.competencia)
  // Created per call because the key holds only the switches, not the month or its config.
  const lembrar = criarMemoria<ReturnType<typeof reguaCom>>()
  return (funcionarioId: string) => {
    const paga = linhasPagas.get(funcionarioId)
    // A paid line with no stored switches counts as having none; using deHoje there would apply
    // today's switches to a month already paid.
    const interruptores = paga ? (paga.interruptores ?? []) : deHoje
    return lembrar(interruptores.join(), () => reguaCom(mes, interruptores))
  }
}
