import { Copy, Printer } from 'lucide-react'
import { abrirPapel } from '@/data/papel/abrir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { type ModeloEmUso, renderizarNoModelo } from '../modelosDaEmpresa'
import { paraImprimir } from '../papel/renderizar'
import { type LinhaDaCentral, mensagemAoColaborador } from './entrega'
import { PreviaNoModelo } from './PreviaNoModelo'

interface Props {
  linha: LinhaDaCentral
  modelo: ModeloEmUso
  oQue: string
  quando: string
  aoFechar: () => void
}

export function JanelaDoContracheque({ linha, modelo, oQue, quando, aoFechar }: Props) {
  const notify = useToast()
  const { doc, entrega, empresaNome: empresa, naoFecha, motivosNaoFecha } = linha
  const { nome } = doc.pessoa

  async function copiarLembrete() {
    const link = `${location.origin}/app/meu-holerite`
    const texto = mensagemAoColaborador({ nome, empresa, oQue, quando, link, jaAbriu: entrega === 'aberto' })
    try {
      await navigator.clipboard.writeText(texto)
      notify('Lembrete copiado.')
    } catch {
      notify('O navegador não deixou copiar o lembrete.', 'error')
    }
  }

  function imprimir() {
    const problema = abrirPapel(paraImprimir(renderizarNoModelo(modelo, [doc])), 'o contracheque')
    if (problema) notify(problema, 'error')
  }

  const botoes = (
    <>
      {(entrega === 'publicado' || entrega === 'aberto') && (
        <Botao variante="secundario" icone={<Copy size={16} />} onClick={copiarLembrete}>
          Copiar lembrete
        </Botao>
      )}
      <Botao icone={<Printer size={16} />} onClick={imprimir}>
        Imprimir
      </Botao>
    </>
  )
  return (
    <Janela open size="lg" onClose={aoFechar} title={nome} subtitulo={`Modelo ${modelo.nome}`} footer={botoes}>
      <div className="space-y-3">
        {naoFecha && <Aviso gravidade="impede">{motivosNaoFecha.join(' ')}</Aviso>}
        <PreviaNoModelo modelo={modelo} doc={doc} />
      </div>
    </Janela>
  )
}
