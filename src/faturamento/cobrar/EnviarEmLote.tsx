/*
 * Sends the chosen invoices to their clients in one go and then shows what happened to each. The
 * button or menu picks a mode, mandar awaits the whole batch, and its answers become the lines of
 * the result window. Closing that window is what tells the parent, through aoTerminar, that the
 * work is over.
 */
import { Send } from 'lucide-react'
import { useState } from 'react'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { type LinhaDoResultado, ResultadoDoLote } from '../central/ResultadoDoLote'
import type { Fatura } from '../tipos'
import { cobrancaDaFatura } from './agrupada/juntar'
import type { ModoDoEnvio } from './envio/mandarAoCliente'
import { useCadastrosDaCobranca } from './useCadastrosDaCobranca'
import { useEnvioAoCliente } from './useEnvioAoCliente'

/**
 * The keys match the modes passed to mandar, which uses the mode to pick the result's title.
 */
const TITULOS = { separado: 'Mandar ao cliente (separado)', junto: 'Mandar ao cliente (as cobranças agrupadas juntas)' }

export function EnviarEmLote({ faturas, aoTerminar }: { faturas: readonly Fatura[]; aoTerminar: () => void }) {
  const { mandarEmLote, pronto } = useEnvioAoCliente()
  const { nomeDoCliente } = useCadastrosDaCobranca()
  const [enviando, setEnviando] = useState(false)
  const [resultado, setResultado] = useState<{ titulo: string; linhas: LinhaDoResultado[] }>()

  async function mandar(modo: ModoDoEnvio) {
    setEnviando(true)
    // Each answer keeps its own fields and swaps the invoice for a key and a readable title.
    const linhas = (await mandarEmLote(faturas, modo)).map(({ fatura, ...envio }) => ({
      ...envio,
      chave: fatura.id,
      titulo: `${fatura.numero || 'Sem número'} · ${nomeDoCliente(fatura.clienteId)}`,
    }))
    setEnviando(false)
    setResultado({ titulo: TITULOS[modo], linhas })
  }

  const icone = <Send aria-hidden size={16} />
  // The choice between modes shows up when at least one invoice belongs to a grouped charge;
  // otherwise the plain button sends them separately. During sending the menu gives way to that
  // button, disabled, so a second batch cannot start from here.
  return (
    <>
      {pronto && !enviando && faturas.some(cobrancaDaFatura) ? (
        <MenuDeAcoes
          rotulo="Mandar ao cliente"
          icone={icone}
          variante="secundario"
          itens={[
            { id: 'separado', rotulo: 'Cada fatura separada', aoClicar: () => mandar('separado') },
            { id: 'junto', rotulo: 'As cobranças agrupadas juntas', aoClicar: () => mandar('junto') },
          ]}
        />
      ) : (
        <Botao variante="secundario" icone={icone} disabled={enviando || !pronto} onClick={() => mandar('separado')}>
          {enviando ? 'Enviando…' : 'Mandar ao cliente'}
        </Botao>
      )}
      {resultado && (
        <ResultadoDoLote
          {...resultado}
          aoFechar={() => {
            // The result is cleared before the parent is told, so the window does not linger if
            // this component stays mounted.
            setResultado(undefined)
            aoTerminar()
          }}
        />
      )}
    </>
  )
}
