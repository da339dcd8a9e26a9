/*
 * Shows one device in a drawer: its status, its details and, for users allowed to change it, the
 * commands to rename, block, request an update or remove. The commands write to the 'aparelhos'
 * collection and leave the object passed in untouched, so the drawer changes when its parent
 * supplies new data. Updates go through useAto and removal through useGravacao; while either is
 * busy, the fieldset disables the controls inside it.
 */
import { type FormEvent, useState } from 'react'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Valores } from '@/data/ui/pagina/Valores'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { idDoAparelhoLocal } from '@/shell/aparelho/vinculo'
import { quandoFoi } from '../tempo'
import { useAto } from '../useAto'
import type { Lugares } from '../useLugares'
import { type AparelhoNaCentral, BateriaDoAparelho, SeloDaSituacao, VersaoDoAparelho } from './celulas'
import { confirmarRemocao } from './remocao'
import {
  abaDoAparelho,
  ESPECIES_DE_APARELHO,
  ehAplicativo,
  nomeDoAparelho,
  situacaoDoAparelho,
} from './situacaoDoAparelho'

const confirmarBloqueioDoProprio = () =>
  pedirConfirmacao({
    titulo: 'Bloquear o aparelho em que você está?',
    tom: 'perigo',
    mensagem: 'A tela fica coberta na hora, e só de outro aparelho se consegue desbloquear.',
    confirmar: 'Bloquear mesmo assim',
    cancelar: 'Voltar',
  })

function Comandos({ aparelho, aoRemover }: { aparelho: Aparelho; aoRemover: () => void }) {
  const { id, bloqueado, atualizar, versaoApp } = aparelho
  // Read once on mount. PainelDoAparelho keys this component by the stored nickname, so a nickname
  // changed elsewhere remounts it and replaces the draft.
  const [apelido, setApelido] = useState(aparelho.apelido ?? '')
  const { ocupado, fazer } = useAto()
  const { gravar, gravando: removendo } = useGravacao({ frase: () => 'Erro ao remover.' })
  const mudar = (campos: Partial<Aparelho>, feito: string) =>
    fazer(() => updateItem('aparelhos', id, campos), feito, 'mudar o aparelho')

  function salvarApelido(evento: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    // An empty nickname is accepted as a way to clear it; nomeDoAparelho then falls through to the
    // model.
    void mudar({ apelido: apelido.trim() }, 'Apelido salvo.')
  }
  async function trocarBloqueio() {
    // Asks just when blocking the device in use; unblocking, or blocking another one, goes
    // straight through. The question comes before the write, so cancelling leaves the device as it
    // was.
    if (!bloqueado && id === idDoAparelhoLocal() && !(await confirmarBloqueioDoProprio())) return
    await mudar(
      { bloqueado: !bloqueado },
      bloqueado ? 'Aparelho desbloqueado.' : 'Aparelho bloqueado: a tela dele fica coberta.',
    )
  }
  // Both fields change together: a request records the version reported at that moment, and
  // cancelling clears it to null so that no base version outlives its request.
  const trocarPedido = () =>
    atualizar
      ? mudar({ atualizar: false, atualizarVersaoBase: null }, 'Pedido de atualização cancelado.')
      : mudar(
          { atualizar: true, atualizarVersaoBase: versaoApp },
          'Atualização pedida: o aparelho mostra o link para instalar.',
        )
  // The confirmation answers true without a dialog when the device is not blocked.
  async function remover() {
    if (!(await confirmarRemocao(aparelho))) return
    const removeu = await gravar(async () => {
      await deleteItem('aparelhos', id)
      return 'Aparelho removido da lista. Se entrar de novo, reaparece — use BLOQUEAR para barrar.'
    })
    // The drawer closes on a truthy result alone, so it does not vanish before the removal has
    // gone through.
    if (removeu) aoRemover()
  }

  return (
    <fieldset disabled={ocupado || removendo} className="flex min-w-0 flex-col gap-4">
      <form onSubmit={salvarApelido} className="flex items-end gap-2">
        <CampoForm label="Apelido" className="min-w-0 flex-1">
          <CampoTexto value={apelido} maxLength={60} aoMudar={setApelido} />
        </CampoForm>
        <Botao type="submit" variante="secundario" disabled={apelido.trim() === (aparelho.apelido ?? '')}>
          Salvar apelido
        </Botao>
      </form>
      <div className="flex flex-wrap gap-2">
        <Botao variante={bloqueado ? 'primario' : 'perigo'} onClick={trocarBloqueio}>
          {bloqueado ? 'Desbloquear' : 'Bloquear'}
        </Botao>
        {ehAplicativo(aparelho) && (
          <Botao variante="secundario" onClick={trocarPedido}>
            {atualizar ? 'Cancelar a atualização' : 'Pedir atualização'}
          </Botao>
        )}
        <Botao variante="fantasma" onClick={remover}>
          Remover da lista
        </Botao>
      </div>
    </fieldset>
  )
}

interface Props extends AparelhoNaCentral {
  lugares: Lugares
  podeMudar: boolean
  aoFechar: () => void
}

/**
 * The rest props form an AparelhoNaCentral, so they pass whole to the status, version and battery
 * cells shared with the table.
 */
export function PainelDoAparelho({ lugares, podeMudar, aoFechar, ...visto }: Props) {
  const { aparelho, agora } = visto
  // The client is reached through the post, so a device without a known post shows a dash on both
  // lines.
  const posto = lugares.postos.get(aparelho.postoId ?? '')
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={nomeDoAparelho(aparelho)}
      subtitulo={ESPECIES_DE_APARELHO[abaDoAparelho(aparelho)].rotulo}
    >
      <div className="flex flex-col gap-4 text-sm">
        <div>
          <SeloDaSituacao {...visto} />
          <p className="mt-1 text-slate-600">{situacaoDoAparelho(aparelho, agora).detalhe}</p>
        </div>
        <Valores
          linhas={[
            ['Login', aparelho.loginUsuario || '—'],
            ['Posto', posto?.nome || '—'],
            ['Cliente', lugares.clientes.get(posto?.clienteId ?? '')?.nome || '—'],
            ['Modelo', [aparelho.modelo, aparelho.plataforma].filter(Boolean).join(' · ') || '—'],
            ['Versão', <VersaoDoAparelho key="versao" {...visto} />],
            ['Bateria', <BateriaDoAparelho key="bateria" {...visto} />],
            ['Primeiro acesso', quandoFoi(aparelho.primeiroAcesso, agora) || '—'],
            ['Último acesso', quandoFoi(aparelho.ultimoAcesso, agora) || '—'],
          ]}
        />
        {podeMudar && <Comandos key={aparelho.apelido} aparelho={aparelho} aoRemover={aoFechar} />}
      </div>
    </Gaveta>
  )
}
