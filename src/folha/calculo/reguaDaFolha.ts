import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import type { Biblioteca } from '@/convencoes/regua/biblioteca'
import { chavesDosInterruptores, type Interruptor, interruptoresDoMes } from '@/convencoes/regua/chaves'
import type { Regua } from '@/convencoes/regua/registro'
import { criarMemoria } from '@/convencoes/regua/reguaDaPessoa'
import type { Mes } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import { type FolhaFechada, pessoaReabertaNaFolha } from '../folhaFechada'
import type { ParametrosDoDp } from '../parametros'

interface MesDosSindicatos {
  cadastro: Regua
  config: ParametrosDoDp
  competencia: Mes
  postosById: ReadonlyMap<string, Posto>
  convencoes: Biblioteca
}

function reguaCom({ cadastro, config, ...mes }: MesDosSindicatos, interruptores: readonly Interruptor[]) {
  const enquadramentoSindical = chavesDosInterruptores(interruptores, mes.competencia)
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
export function reguaDaFolha(mes: MesDosSindicatos, fechadasDoMes: readonly FolhaFechada[]) {
  const deHoje = interruptoresDoMes(mes.config, mes.competencia)
  const pagos = new Map<string, readonly Interruptor[]>()
  for (const folha of fechadasDoMes.filter(({ reabertaEm }) => !reabertaEm))
    for (const { funcionarioId, interruptores = [] } of folha.linhas)
      if (!pessoaReabertaNaFolha(folha, funcionarioId)) pagos.set(funcionarioId, interruptores)
  const lembrar = criarMemoria<ReturnType<typeof reguaCom>>()
  return (funcionarioId: string) => {
    const interruptores = pagos.get(funcionarioId) ?? deHoje
    return lembrar(interruptores.join(), () => reguaCom(mes, interruptores))
  }
}
