/*
 * Asks for a reason and then excludes an expense through the server. The refusal worked out from
 * the expense and the closed month is used twice: it replaces the summary and it blocks
 * confirmation.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { type Despesa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { recusaDoMotivo } from '@/faturamento/aprovar/alcadaDoFaturamento'
import { despesaAcao } from '../pagar/chamadas'
import { recusaDaExclusao } from './recusas'

/**
 * `||` rather than `??`, so an error with an empty message also gets the fallback sentence.
 */
const fraseDoErro = (erro: unknown) => (erro as Error).message || 'Não consegui excluir.'

export function JanelaDeExcluir({ despesa, aoFechar }: { despesa: Despesa; aoFechar: () => void }) {
  const recusa = recusaDaExclusao(despesa, useParametrosDP().config.fechadoAte)
  const descricao = nomeDaDespesa(despesa)

  // Errors are not caught here: the rejection goes on to the window, which was given
  // `fraseDoErro`. On success the returned sentence tells the user where the entry went.
  async function excluir(motivo: string) {
    await despesaAcao({ acao: 'excluir', despesaId: despesa.id, motivo })
    return `"${descricao}" excluído e fora de todas as contas. Está em Financeiro → Lançamentos excluídos.`
  }

  return (
    <JanelaDeMotivo
      aberto
      titulo="Excluir o lançamento"
      resumo={
        recusa ? (
          <Aviso gravidade="impede">{recusa}</Aviso>
        ) : (
          <p>
            <strong>{descricao}</strong>, de {formatarCentavos(despesa.valorCentavos)}, sai de todas as contas e vai
            para Lançamentos excluídos.
          </p>
        )
      }
      rotulo="Motivo da exclusão"
      dica="Fica no histórico, com o seu nome."
      botao="Excluir"
      conferir={texto => recusa ?? recusaDoMotivo(texto)}
      fraseDoErro={fraseDoErro}
      aoFechar={aoFechar}
      aoConfirmar={excluir}
    />
  )
}
