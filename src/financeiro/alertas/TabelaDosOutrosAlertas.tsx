/*
 * Lists the alerts of OUTROS_ALERTAS in a table and lets someone with edita switch them on or off.
 * A switch writes ativo under the alert's campo in the shared settings document; its position is
 * read from config, so it moves when the parent passes the new value and not at the click.
 */
import { ExternalLink, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { setItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  type AlertasFinanceiroConfig,
  alertaLigado,
  DOCUMENTO_DOS_ALERTAS,
  OUTROS_ALERTAS,
  type OutroAlerta,
} from './outrosAlertas'

export function TabelaDosOutrosAlertas({ config, edita }: { config: AlertasFinanceiroConfig | null; edita: boolean }) {
  const notificar = useToast()
  // Holds the campo of the row being written. While it is set all the switches are disabled, and
  // the spinner appears in that row alone.
  const [gravando, setGravando] = useState('')

  // The catch turns a failed write into a toast, so the await still completes and the last step
  // releases the switches after success and failure alike.
  async function ligar({ campo }: OutroAlerta, ativo: boolean) {
    setGravando(campo)
    await setItem('config', DOCUMENTO_DOS_ALERTAS, { [campo]: { ativo } }).catch(erro =>
      notificar(mensagemDeErro(erro, 'salvar o alerta'), 'error'),
    )
    setGravando('')
  }

  const colunas: Coluna<OutroAlerta>[] = [
    {
      key: 'alerta',
      header: 'Alerta',
      render: ({ nome, explicacao }) => (
        <div className="whitespace-normal">
          <ComApoio apoio={[explicacao]}>{nome}</ComApoio>
        </div>
      ),
    },
    { key: 'quando', header: 'Quando', render: ({ quando }) => quando },
    {
      key: 'onde',
      header: 'Onde se ajusta',
      render: ({ onde }) => (
        <LinkDeRota to={onde.caminho}>
          {onde.rotulo} <ExternalLink aria-hidden size={13} className="inline" />
        </LinkDeRota>
      ),
    },
    {
      key: 'ligado',
      header: 'Situação',
      render: alerta => {
        // An alert counts as on unless ativo is exactly false: a null config or a missing campo
        // shows "Ligado".
        const ligado = alertaLigado(config, alerta.campo)
        return (
          <div className="flex items-center gap-2">
            <LinhaDeMarcar
              role="switch"
              aria-label={alerta.nome}
              checked={ligado}
              disabled={!edita || !!gravando}
              aoMudar={ativo => ligar(alerta, ativo)}
            >
              {ligado ? 'Ligado' : 'Desligado'}
            </LinhaDeMarcar>
            {gravando === alerta.campo && <LoaderCircle aria-hidden size={16} className="motion-safe:animate-spin" />}
          </div>
        )
      },
    },
  ]
  return <DataTable columns={colunas} data={OUTROS_ALERTAS} getRowId={({ campo }) => campo} />
}
