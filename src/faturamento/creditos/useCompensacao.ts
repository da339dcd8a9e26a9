/*
 * Holds the screen state for offsetting and undoing credits: which invoices are being written,
 * whether a batch is running and which ones are selected. Single and batch offsets share
 * compensar, which shows the outcome and returns the ids that failed.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { MINIMO_DO_MOTIVO } from '../aprovar/alcadaDoFaturamento'
import { compensarCreditos, desfazerCompensacao } from './compensar'
import type { CreditoComFatura } from './useCreditos'

export function useCompensacao() {
  const { ator } = useAuth()
  const avisar = useToast()
  const marcados = useMarcados()
  const [gravando, setGravando] = useState<readonly string[]>([])
  const [emLote, setEmLote] = useState(false)

  // The id leaves the list once gravar resolves, which is why desfazer turns a rejection into a
  // notice instead of letting it through. The updater form keeps rows that are written at the same
  // time from erasing each other.
  async function naLinha(faturaId: string, gravar: () => Promise<void>) {
    setGravando(ids => [...ids, faturaId])
    await gravar()
    setGravando(ids => ids.filter(id => id !== faturaId))
  }

  async function compensar(creditos: readonly CreditoComFatura[]) {
    const { ok, texto, restam } = await compensarCreditos(creditos, hoje())
    avisar(texto, ok ? 'success' : 'error')
    return restam
  }

  async function compensarEmLote(creditos: readonly CreditoComFatura[]) {
    setEmLote(true)
    // The selection becomes what failed, ready for another try; what was written or skipped is
    // deselected.
    marcados.definir(await compensar(creditos))
    setEmLote(false)
  }

  async function desfazer({ fatura, clienteNome, valorCentavos }: CreditoComFatura) {
    const valor = formatarCentavos(valorCentavos)
    const motivo = await pedirTexto({
      titulo: 'Desfazer a compensação?',
      mensagem: `O crédito de ${valor} de ${clienteNome} volta a "a compensar". O que foi declarado na DCTFWeb não muda por aqui.`,
      rotulo: 'Motivo',
      ajuda: 'Fica na fatura, com o seu nome e o dia.',
      minimo: MINIMO_DO_MOTIVO,
      confirmar: 'Desfazer',
    })
    // Null means the question was dismissed, so nothing is written.
    if (motivo === null) return
    await naLinha(fatura.id, () =>
      desfazerCompensacao(fatura, { hojeISO: hoje(), por: ator?.nome ?? '', motivo }).then(
        () => avisar(`Compensação desfeita — ${valor} voltaram a "a compensar".`, 'success'),
        (erro: Error) => avisar(erro.message || 'Não consegui desfazer.', 'error'),
      ),
    )
  }

  return {
    podeMarcar: !!ator && atorPode(ator, 'editar'),
    marcados,
    gravando,
    emLote,
    // The failed ids are discarded here, so offsetting one row leaves the batch selection as it
    // was.
    compensarUm: (credito: CreditoComFatura) =>
      naLinha(credito.faturaId, async () => void (await compensar([credito]))),
    compensarEmLote,
    desfazer,
  }
}

export type Compensacao = ReturnType<typeof useCompensacao>
