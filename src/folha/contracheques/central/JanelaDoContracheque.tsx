/*
 * Shows one payslip in a window, with a preview, a print button and, in some delivery states, a
 * button that copies a reminder for the employee. The row becomes a single paper through
 * `papelDaLinha`, and the preview and the printout both render it with the same model. The
 * reminder combines the row's data with a link that depends on the accounts tied to the employee.
 */
import { onde } from '@nuvem/cliente/banco'
import { Copy, Printer } from 'lucide-react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { caminhoDoPortal, enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import { ContrachequesRespondidos } from '../ContrachequesRespondidos'
import { type ModeloEmUso, renderizarNoModelo } from '../papel/modelosDaEmpresa'
import { paraImprimir } from '../papel/renderizar'
import { type LinhaDaCentral, mensagemAoColaborador, papelDaLinha } from './entrega'
import { PreviaNoModelo } from './PreviaNoModelo'

interface Props {
  linha: LinhaDaCentral
  modelo: ModeloEmUso
  oQue: string
  quando: string
  aoFechar: () => void
}

/** Quem não entra no escritório só acha o contracheque no portal. */
function useOndeSeAbre(funcionarioId: string): string {
  const { orgId } = useAuth()
  const { data: contas } = useCollection('usuarios', onde('funcionarioId', '==', funcionarioId))
  // `some` over an empty list is false, so with no active account in `contas` the link goes to the
  // portal path of this organisation.
  const caminho = contas.some(usuarioAtivo) ? '/app/meu-holerite' : caminhoDoPortal(orgId)
  return enderecoPublicoDoSistema() + caminho
}

export function JanelaDoContracheque({ linha, modelo, oQue, quando, aoFechar }: Props) {
  const notify = useToast()
  const { doc, entrega, empresaNome: empresa, naoFecha, motivosNaoFecha } = linha
  const { nome } = doc.pessoa
  const link = useOndeSeAbre(linha.funcionarioId)
  // Built once per render and used by both the preview and `imprimir`, so what is printed matches
  // what is on screen.
  const papel = papelDaLinha(linha)

  async function copiarLembrete() {
    const texto = mensagemAoColaborador({ nome, empresa, oQue, quando, link, jaAbriu: entrega === 'aberto' })
    if (await copiarTexto(texto)) notify('Lembrete copiado.')
    else notify('O navegador não deixou copiar o lembrete.', 'error')
  }

  function imprimir() {
    // `abrirPapel` hands back a text when something went wrong, and that text is shown as it is; a
    // falsy result means there is nothing to report.
    const problema = abrirPapel(paraImprimir(renderizarNoModelo(modelo, [papel])), 'o contracheque')
    if (problema) notify(problema, 'error')
  }

  // The reminder button exists only for `publicado` and `aberto`. Before that the employee has
  // nothing to open, and after `ciente` there is nothing left to ask for. Printing is offered in
  // every state.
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
    <Janela open size="lg" aoFechar={aoFechar} title={nome} subtitulo={`Modelo ${modelo.nome}`} footer={botoes}>
      <div className="space-y-3">
        {naoFecha && <Aviso gravidade="impede">{motivosNaoFecha.join(' ')}</Aviso>}
        <PreviaNoModelo modelo={modelo} doc={papel} />
      </div>
      <ContrachequesRespondidos {...linha} empresa={doc.empresa} modelo={modelo} />
    </Janela>
  )
}
