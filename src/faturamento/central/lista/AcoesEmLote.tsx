/*
 * Shows the batch bar for the marked invoices, with its buttons to mark, clear, issue and send,
 * and then the result of issuing. The marks come from the parent through marcadas; here they are
 * matched to invoices, while emitindo and resultado hold the state of one issuing run.
 */
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { EnviarEmLote } from '../../cobrar/EnviarEmLote'
import { emitirAsPrevistas } from '../../emitir/emitirAsPrevistas'
import { faltaEmitir } from '../../fatura/situacaoDaFatura'
import type { Fatura } from '../../tipos'
import { BarraDoLote } from '../BarraDoLote'
import { type LinhaDoResultado, ResultadoDoLote } from '../ResultadoDoLote'
import type { Central } from '../useCentral'

interface Props {
  central: Central
  visiveis: readonly Fatura[]
  marcadas: ReturnType<typeof useMarcados>
}

export function AcoesEmLote({ central: { faturas, controles, nomes, podeEditar }, visiveis, marcadas }: Props) {
  const notificar = useToast()
  const [emitindo, setEmitindo] = useState(false)
  const [resultado, setResultado] = useState<LinhaDoResultado[] | null>(null)
  // Searches all the faturas of the central, not just visiveis, so an invoice marked before a
  // filter hid it stays in the batch; an id with no invoice is ignored.
  const escolhidas = marcadas.ids.size ? faturas.filter(({ id }) => marcadas.ids.has(id)) : []
  const previstas = escolhidas.filter(faltaEmitir)
  const desmarcar = () => marcadas.definir([])

  async function emitir() {
    setEmitindo(true)
    // finally re-enables the buttons on success and on failure alike.
    const linhas = await emitirAsPrevistas(previstas, { cfgFat: controles.cfgFat, nomeDoCliente: nomes.cliente })
      .catch(erro => notificar(mensagemDeErroDaFatura(erro, 'emitir as faturas'), 'error'))
      .finally(() => setEmitindo(false))
    // After an error there are no rows to show; leaving here keeps the marks so the user can try
    // again.
    if (!linhas) return
    // Each row keeps its own outcome, as some invoices may fail while others are issued. Only
    // successes carry the fatura reference; a blank client name or description is dropped from the
    // title.
    setResultado(
      linhas.map(({ fatura, numero, ...desfecho }) => ({
        ...desfecho,
        chave: fatura.id,
        fatura: desfecho.ok ? { id: fatura.id, numero: numero ?? null } : undefined,
        titulo: [nomes.cliente(fatura.clienteId), fatura.descricao].filter(Boolean).join(' · '),
      })),
    )
    // Clearing the marks hides the bar, but the result is separate state and stays until closed.
    desmarcar()
  }

  return (
    <>
      {escolhidas.length > 0 && (
        <BarraDoLote texto={pluralizar(escolhidas.length, 'fatura escolhida', 'faturas escolhidas')}>
          {visiveis.some(({ id }) => !marcadas.ids.has(id)) && (
            <Botao
              variante="fantasma"
              disabled={emitindo}
              onClick={() => marcadas.definir(visiveis.map(({ id }) => id))}
            >
              Escolher as {visiveis.length} da lista
            </Botao>
          )}
          <Botao variante="fantasma" disabled={emitindo} onClick={desmarcar}>
            Desmarcar
          </Botao>
          {podeEditar && previstas.length > 0 && (
            <Botao variante="secundario" disabled={emitindo} onClick={emitir}>
              {emitindo ? 'Emitindo…' : 'Emitir as previstas'}
            </Botao>
          )}
          {podeEditar && <EnviarEmLote faturas={escolhidas} aoTerminar={desmarcar} />}
        </BarraDoLote>
      )}
      {resultado && (
        <ResultadoDoLote titulo="Emitir as previstas" linhas={resultado} aoFechar={() => setResultado(null)} />
      )}
    </>
  )
}
