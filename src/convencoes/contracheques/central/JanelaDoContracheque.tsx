/*
 * Shows one person's payslip in the model in use, with buttons to print it and to copy a reminder
 * for that person. The paper shown and the paper printed both come from papelDaLinha, so they
 * match. Below the preview come the copies the person has answered, which are read again from
 * storage when opened. Failures in copying or printing end in a toast, and the window stays open.
 */
import { onde } from '@nuvem/cliente/banco'
import { Copy, Printer } from 'lucide-react'
import { CopiasRespondidas } from '@/comunicacao/publicados/CopiasRespondidas'
import { type CopiaRespondida, useCopiasRespondidas } from '@/comunicacao/publicados/useCopiasRespondidas'
import { copiarTexto } from '@/data/aparelho/copiar'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { caminhoDoPortal, enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import { comACiencia } from '../comACiencia'
import { COLECAO_CONTRACHEQUES, type Contracheque } from '../contracheque'
import type { DocumentoDePagamento } from '../documento'
import { type ModeloEmUso, renderizarNoModelo } from '../modelosDaEmpresa'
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
  // One active account tied to this person is enough for the path inside the app; with none, the
  // link goes to the portal of the organisation.
  const caminho = contas.some(usuarioAtivo) ? '/app/meu-holerite' : caminhoDoPortal(orgId)
  return enderecoPublicoDoSistema() + caminho
}

/**
 * Gives a published payslip the shape of an answered copy. Here documentoId is the payslip's own
 * id, which lets it pass the filter by linha.id in the window.
 */
const noPortal = (id: string, ciencia: NonNullable<Contracheque['ciencia']>): CopiaRespondida => ({
  colecao: COLECAO_CONTRACHEQUES,
  id,
  documentoId: id,
  tipo: 'contracheque',
  ciencia,
})

export function JanelaDoContracheque({ linha, modelo, oQue, quando, aoFechar }: Props) {
  const notify = useToast()
  const { doc, entrega, empresaNome: empresa, naoFecha, motivosNaoFecha } = linha
  const { nome } = doc.pessoa
  const ciencia = linha.publicado?.ciencia
  const link = useOndeSeAbre(linha.funcionarioId)
  const papel = papelDaLinha(linha)
  // The hook is asked by person, so the filter keeps just the copies of this payslip. The
  // published one joins the list only once it has a ciencia.
  const respondidos = useCopiasRespondidas(linha.funcionarioId, ciencia ? [noPortal(linha.id, ciencia)] : []).filter(
    ({ documentoId }) => documentoId === linha.id,
  )
  // The renderer takes a list of documents; here it is given one.
  const paraAImpressora = (documento: DocumentoDePagamento) => paraImprimir(renderizarNoModelo(modelo, [documento]))

  async function oRespondido({ colecao, id }: CopiaRespondida) {
    // The cast trusts the collection named in the copy to hold payslips; the type system does not
    // check it.
    const guardado = (await lerDocumentoAtual(colecao, id)) as unknown as Contracheque | null
    if (!guardado) throw new Error('Este papel já não está guardado.')
    // The stored document carries no logo, so comACiencia adds today's logo and colour and the
    // receipt of the answer.
    return paraAImpressora(comACiencia(guardado, doc.empresa))
  }

  async function copiarLembrete() {
    const texto = mensagemAoColaborador({ nome, empresa, oQue, quando, link, jaAbriu: entrega === 'aberto' })
    // The browser may refuse access to the clipboard, so success is announced only after the copy
    // is confirmed.
    if (await copiarTexto(texto)) notify('Lembrete copiado.')
    else notify('O navegador não deixou copiar o lembrete.', 'error')
  }

  function imprimir() {
    // A returned text means the paper did not open, and it is shown as it is.
    const problema = abrirPapel(paraAImpressora(papel), 'o contracheque')
    if (problema) notify(problema, 'error')
  }

  // The reminder only makes sense once the payslip is published, opened or not, so other states
  // get just the print button.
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
      <CopiasRespondidas copias={respondidos} papel={oRespondido} />
    </Janela>
  )
}
