/*
 * Shows the receipt photos of one field expense as a grid of thumbnails and opens the clicked one
 * enlarged in a window. The photos are queried by the expense id and reduced to embedded images,
 * and what survives that filter decides both the empty notice and the numbering under each
 * thumbnail.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { mensagemDeErro } from '@/sessao/erros/frases'

export function FotosDoComprovanteDoCampo({ despesaCampoId }: { despesaCampoId: string }) {
  const { data, carregando, erro } = useCollection('despesas_campo_fotos', onde('despesaCampoId', '==', despesaCampoId))
  // Holds the data URL of the enlarged photo itself, not its position; null keeps the window
  // closed.
  const [ampliada, setAmpliada] = useState<string | null>(null)
  // Um endereço de fora, no lugar da imagem, poderia mudar depois de aprovado.
  const fotos = data.filter(({ dataUrl }) => String(dataUrl).startsWith('data:image/'))
  // Tested before the loading and empty cases, so that a failed read is not announced as an
  // expense without photos.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'abrir o comprovante')} />
  if (carregando) return <p className="text-sm text-slate-600">Abrindo o comprovante…</p>
  // Counted after the filter: an expense whose photo documents all hold something other than an
  // embedded image also ends here.
  if (!fotos.length) return <Aviso>Nenhuma foto chegou — pergunte a quem lançou antes de aprovar.</Aviso>
  return (
    <div className={juntarClasses('grid gap-3', fotos.length > 1 && 'grid-cols-2')}>
      {fotos.map(({ id, dataUrl, porNome, em }, i) => (
        <button
          key={id}
          type="button"
          title="Ampliar o comprovante"
          className="min-w-0 text-left"
          onClick={() => setAmpliada(dataUrl)}
        >
          <img
            src={dataUrl}
            alt=""
            className="h-48 w-full rounded-md border border-slate-200 bg-slate-50 object-contain"
          />
          <span className="mt-1 block text-xs text-slate-600">
            Foto {i + 1} de {fotos.length} · {porNome} · {diaBr(em)}
          </span>
        </button>
      ))}
      {ampliada && (
        <Janela open size="xl" title="Comprovante do campo" aoFechar={() => setAmpliada(null)}>
          <img src={ampliada} alt="Comprovante do campo" className="mx-auto max-w-full" />
        </Janela>
      )}
    </div>
  )
}
