/*
 * Chooses between the list of documents and batch signing by the "lote" parameter in the address,
 * which each view changes through a callback instead of keeping local state.
 */
import { Pagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { AssinarEmLote } from './AssinarEmLote'
import { ListaDeMinhasAssinaturas } from './ListaDeMinhasAssinaturas'

/** `compacto`: dentro de outra tela. */
export function MinhasAssinaturasPage({ compacto = false }: { compacto?: boolean }) {
  const [parametros, trocar] = useParametrosDaUrl()
  // Compact mode ignores "lote" and offers no batch button.
  if (compacto) return <ListaDeMinhasAssinaturas compacto />
  return (
    <Pagina>
      {parametros.get('lote') === '1' ? (
        <AssinarEmLote aoVoltar={() => trocar(comParametros({ lote: '' }))} />
      ) : (
        <ListaDeMinhasAssinaturas aoAssinarEmLote={() => trocar(comParametros({ lote: '1' }))} />
      )}
    </Pagina>
  )
}
