/*
 * Asks the server to record or cancel a complementary payroll, with acao telling the two apart.
 * For recording, each line is cut down to the person, gross, net and whether that person is in
 * comAfastamento.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Dia } from '@/data/calendario/dias'
import type { LinhaDaComplementar } from './tipos'

/**
 * The import inside typeof is only a type, so the server module is not loaded here.
 */
const chamar = noServidor<typeof import('./servidor/gravarComplementar.funcao')>('gravarComplementar')

interface Pedido {
  fechamentoId: string
  pagamentoEm: Dia
  motivo: string
  linhas: readonly LinhaDaComplementar[]
  comAfastamento: ReadonlySet<string>
}

/** Responde com o número que o servidor lhe deu. */
export const gravarFolhaComplementar = ({ linhas, comAfastamento, ...pedido }: Pedido): Promise<number> =>
  chamar({
    ...pedido,
    acao: 'gravar',
    pessoas: linhas.map(({ funcionarioId, brutoCentavos, liquidoCentavos }) => ({
      funcionarioId,
      brutoCentavos,
      liquidoCentavos,
      comAfastamento: comAfastamento.has(funcionarioId),
    })),
  })

export const cancelarComplementar = (id: string, motivo: string): Promise<number> =>
  chamar({ acao: 'cancelar', id, motivo })
