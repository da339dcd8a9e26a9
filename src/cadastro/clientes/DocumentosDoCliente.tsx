/*
 * Puts the upload form and the list of a client's documents in one form section, both tied to the
 * same client id.
 */
import { ListaDeDocumentos, NovoDocumento } from '@/data/arquivos/PastaDeDocumentos'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { enviarDocumentoDoCliente, TIPOS_DE_DOCUMENTO } from './enviarDocumentoDoCliente'

/**
 * A null id means the client isn't stored yet. Uploads are written at once, apart from the form's
 * save button, so they need an existing owner.
 */
export const DocumentosDoCliente = ({ clienteId }: { clienteId: string | null }) => (
  <SecaoDoFormulario id="documentos" titulo="Documentos" descricao="Arquivos de até 10 MB. Cada um grava na hora.">
    {clienteId ? (
      <>
        <NovoDocumento
          tipos={TIPOS_DE_DOCUMENTO}
          guardar={envio => enviarDocumentoDoCliente({ ...envio, clienteId })}
        />
        <ListaDeDocumentos colecao="clientes_documentos" dono={['clienteId', clienteId]} tipos={TIPOS_DE_DOCUMENTO} />
      </>
    ) : (
      <NotaDoFormulario>Salve o cliente primeiro; depois os documentos dele entram aqui.</NotaDoFormulario>
    )}
  </SecaoDoFormulario>
)
