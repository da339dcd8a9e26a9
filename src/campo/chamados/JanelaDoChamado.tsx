/*
 * Shows the dialog in which someone opens a chamado for a posto, with fields that the calling
 * screen may have filled in already. What is typed stays in one state object, and each render
 * derives from it the selected posto, the form that is validated and the values on screen. On
 * submit the errors are checked first, then the document goes through gravarDaRua inside gravar,
 * and the dialog closes itself only when gravar reports success.
 */
import { useState } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { addItem } from '@/data/gravacao/itens'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import type { Posto } from '@/escalas/tipos'
import { CHAMADO_ABERTO, errosDoChamado, MAXIMO_DO_TEXTO, MAXIMO_DO_TITULO } from './chamado'

interface Props {
  postos: readonly Posto[]
  /** O que a tela de onde se veio já sabe do pedido. */
  titulo?: string | null
  descricao?: string | null
  postoId?: string | null
  aoFechar: () => void
}

export function JanelaDoChamado({ postos, titulo, descricao, postoId, aoFechar }: Props) {
  // Quem já não tem o posto, ou nenhum, ainda pede a nota do último mês.
  const ativos = postosAtivos(postos, postoId)
  // An empty list of active postos falls back to the full list, so the selector has no options
  // only when postos itself is empty.
  const escolhas = ativos.length ? ativos : postos
  const { gravar, gravando } = useGravacao()
  // The props seed this state on mount only; if they change while the dialog is open, what was
  // typed stays.
  const [escrito, setForm] = useState({ postoId: postoId ?? '', titulo: titulo ?? '', descricao: descricao ?? '' })
  const unico = escolhas.length === 1 ? escolhas[0] : undefined
  // A single option counts as chosen without being stored: escrito.postoId can still be '' while
  // form.postoId already holds that id. With two or more options, an id that is not among them
  // leaves posto undefined, and the required error appears.
  const posto = escolhas.find(({ id }) => id === escrito.postoId) ?? unico
  const form = { ...escrito, postoId: posto?.id ?? '' }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoChamado(form))
  // Merging into the previous state keeps the other fields when two changes land before the next
  // render.
  const mudar = (mudanca: Partial<typeof form>) => setForm(antes => ({ ...antes, ...mudanca }))

  async function abrir() {
    // cobrarErros comes first so that it runs even when no posto is chosen; the second test also
    // tells TypeScript that posto exists below.
    if (cobrarErros() || !posto) return
    const chamado = {
      postoId: posto.id,
      clienteId: posto.clienteId,
      titulo: form.titulo.trim(),
      descricao: form.descricao.trim(),
      status: CHAMADO_ABERTO,
    }
    // Both results of gravarDaRua end in an ordinary return with its own message, so having no
    // signal does not by itself count as a failure here.
    const abriu = await gravar(async () => {
      return (await gravarDaRua(addItem('chamados', chamado), `Chamado "${chamado.titulo}"`))
        ? 'Chamado aberto.'
        : 'Sem sinal: o chamado está neste aparelho e segue sozinho.'
    }, 'abrir o chamado')
    if (abriu) aoFechar()
  }

  return (
    <Janela
      open
      title="Novo chamado"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Abrir chamado', gravando, aoClicar: abrir }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Posto" required error={erros.postoId}>
          <Selecao
            value={form.postoId}
            aoEscolher={postoId => mudar({ postoId })}
            vazio="Escolha"
            opcoes={escolhas}
            ordenar
          />
        </CampoForm>
        <CampoForm label="O que precisa" required error={erros.titulo}>
          <CampoTexto maxLength={MAXIMO_DO_TITULO} value={form.titulo} aoMudar={titulo => mudar({ titulo })} />
        </CampoForm>
        <CampoForm label="O que aconteceu" required error={erros.descricao}>
          <CaixaDeTexto
            rows={5}
            maxLength={MAXIMO_DO_TEXTO}
            value={form.descricao}
            aoMudar={descricao => mudar({ descricao })}
          />
        </CampoForm>
      </div>
    </Janela>
  )
}
