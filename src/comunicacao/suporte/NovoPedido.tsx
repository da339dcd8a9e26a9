/*
 * Shows the form for a new support request and sends it in two stages: first the chosen files,
 * then the request that cites their paths. The fields live together in one state object, with the
 * files and the request's key beside it. The window's main button runs enviar, which stops while a
 * field is in error and otherwise ends by giving the new id to aoAbrir.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import type { AnexoDoSuporte } from '../contratos'
import { AnexosEscolhidos } from './AnexosEscolhidos'
import { acaoDoSuporte } from './acaoDoSuporte'
import { enviarAnexoDoSuporte } from './anexos'
import { CATEGORIAS, type Categoria, MAIOR_TEXTO, numeroDoPedido, URGENCIAS, type Urgencia } from './situacoes'

interface FormularioDoPedido {
  assunto: string
  categoria: Categoria | ''
  urgencia: Urgencia
  texto: string
}

/**
 * A field yields false when it is fine and its message otherwise. Lengths are measured after
 * trimming, so a subject of "  ab " counts as 2 and is refused. The text is required here even
 * when files are attached.
 */
const errosDoPedido = ({ assunto, categoria, texto }: FormularioDoPedido) => ({
  assunto: assunto.trim().length < 3 && 'Diga o assunto do pedido.',
  categoria: !categoria && 'Escolha de que se trata.',
  texto: texto.trim().length < 2 && 'Conte o que aconteceu.',
})

interface Props {
  /** A tela de que se pede ajuda; vai no fim do que a pessoa escreve. */
  de?: string
  aoFechar: () => void
  /** O pedido entrou. */
  aoAbrir?: (pedidoId: string) => void
}

export function NovoPedido({ de, aoFechar, aoAbrir }: Props) {
  // Its length is taken off the limit of the text box, so that text and suffix together still fit
  // in MAIOR_TEXTO. With de = 'Folha' the suffix has 13 characters, and the box accepts 13 fewer.
  const onde = de ? `\n\nTela: ${de}` : ''
  const { uid } = useAuth()
  // Made once per mounted form and kept across renders, so pressing send again after a failure
  // repeats the same key and the server does not open a second request.
  const [chave] = useState(novoId)
  const [form, setForm] = useState<FormularioDoPedido>({ assunto: '', categoria: '', urgencia: 'normal', texto: '' })
  const [arquivos, setArquivos] = useState<File[]>([])
  // Merges into the form as it was at this render, so fields that change together belong in one
  // call.
  const mudar = (campos: Partial<FormularioDoPedido>) => setForm({ ...form, ...campos })
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoPedido(form))

  async function enviar() {
    if (cobrarErros() || !form.categoria) return
    const anexos: AnexoDoSuporte[] = []
    // Files go up one after another, in the order chosen. If one fails, no request is opened, and
    // trying again reuses those already sent, because enviarAnexoDoSuporte remembers them by File
    // object.
    for (const arquivo of arquivos) anexos.push(await enviarAnexoDoSuporte(arquivo, uid ?? ''))
    // texto comes after the spread so that the version with the screen name replaces the one held
    // in form.
    const { pedidoId, numero } = await acaoDoSuporte({
      acao: 'abrir',
      chave,
      ...form,
      texto: form.texto + onde,
      anexos,
    })
    aoAbrir?.(pedidoId)
    return `Pedido ${numeroDoPedido(numero)} enviado ao suporte.`
  }
  return (
    <JanelaDeAcao
      title="Novo pedido ao suporte"
      subtitulo="Quem cuida do sistema lê e responde aqui mesmo."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Enviar pedido', oQueSeFazia: 'enviar o pedido', fazer: enviar }}
    >
      <CampoForm label="Assunto" required error={erros.assunto}>
        <CampoTexto value={form.assunto} maxLength={200} aoMudar={assunto => mudar({ assunto })} />
      </CampoForm>
      <div className="grid gap-4 sm:grid-cols-2">
        <CampoForm label="De que se trata" required error={erros.categoria}>
          <Selecao
            opcoes={CATEGORIAS}
            vazio="Escolha…"
            value={form.categoria}
            aoEscolher={categoria => mudar({ categoria })}
          />
        </CampoForm>
        <CampoForm label="Urgência">
          <Selecao opcoes={URGENCIAS} value={form.urgencia} aoEscolher={urgencia => mudar({ urgencia })} />
        </CampoForm>
      </div>
      <CampoForm label="O que aconteceu" required error={erros.texto} hint="Em que tela, e o que você esperava ver.">
        <CaixaDeTexto
          rows={5}
          value={form.texto}
          maxLength={MAIOR_TEXTO - onde.length}
          aoMudar={texto => mudar({ texto })}
        />
      </CampoForm>
      <GrupoForm label="Anexos" hint="Uma imagem da tela costuma resolver mais depressa.">
        <AnexosEscolhidos arquivos={arquivos} aoMudar={setArquivos} />
      </GrupoForm>
    </JanelaDeAcao>
  )
}
