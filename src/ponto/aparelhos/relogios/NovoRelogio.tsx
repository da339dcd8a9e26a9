/*
 * Collects a name, a client and optional posts for a new clock, writes them to `dispositivos` and
 * hands the new record's id to `aoCriar`. The chosen posts live in one ordered array whose first
 * entry is the main post, so the main-post selector and the picker below it edit the same state.
 * That array is emptied whenever the client changes, and an empty one stands for all the client's
 * posts.
 */
import { useState } from 'react'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { addItem } from '@/data/gravacao/itens'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { Janela } from '@/data/ui/janelas/Janela'
import { normalizarPostos } from '../../bater/postosDoRelogio'
import { novoCodigoDePareamento, novoDeviceId } from '../dispositivo'
import { useAto } from '../useAto'
import type { Lugares } from '../useLugares'
import { EscolhaDosPostosDoRelogio } from './EscolhaDosPostosDoRelogio'

interface Props {
  lugares: Lugares
  aoCriar: (id: string) => void
  aoFechar: () => void
}

export function NovoRelogio({ lugares, aoCriar, aoFechar }: Props) {
  const [nome, setNome] = useState('')
  const [clienteId, setClienteId] = useState('')
  const [postos, setPostos] = useState<string[]>([])
  const { ocupado, fazer } = useAto()
  // The post in first place stays listed even if it fails the client or `postoAtivo` test, so the
  // selector still has an option for its current value.
  const doCliente = [...lugares.postos.values()].filter(
    posto => posto.id === postos[0] || (posto.clienteId === clienteId && postoAtivo(posto)),
  )

  const criar = () =>
    fazer(
      async () => {
        // The ID and code are generated inside the action, so each run gets a fresh pair.
        // `aoCriar` runs only after `addItem` resolves.
        const credenciais = { deviceId: novoDeviceId(), codigo: novoCodigoDePareamento() }
        const relogio = { nome: nome.trim(), clienteId, ...normalizarPostos(postos), ...credenciais, ativo: true }
        aoCriar(await addItem('dispositivos', relogio))
      },
      'Relógio criado. Agora abra o link de pareamento no tablet e digite o ID e o código.',
      'criar o relógio',
    )

  function trocarCliente(id: string) {
    setClienteId(id)
    setPostos([])
  }
  // Replaces the main post and keeps the others; the Set drops a repeat. With [A, B, C], choosing
  // B gives [B, C]. An empty id clears the extra posts too.
  const trocarPrincipal = (id: string) => setPostos(id ? [...new Set([id, ...postos.slice(1)])] : [])

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Novo relógio"
      principal={{ rotulo: 'Criar relógio', gravando: ocupado, disabled: !nome.trim() || !clienteId, aoClicar: criar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Nome" required hint="É por ele que a equipe acha o relógio.">
          <CampoTexto value={nome} maxLength={80} aoMudar={setNome} />
        </CampoForm>
        <CampoForm label="Cliente" required>
          <Selecao
            ordenar
            value={clienteId}
            aoEscolher={trocarCliente}
            vazio="Escolha o cliente…"
            semOpcoes={SEM_CADASTRO.cliente}
            opcoes={[...lugares.clientes.values()]}
          />
        </CampoForm>
        <CampoForm label="Posto principal">
          <Selecao
            ordenar
            disabled={!clienteId}
            value={postos[0] ?? ''}
            aoEscolher={trocarPrincipal}
            vazio="Todos os postos do cliente"
            opcoes={doCliente}
          />
        </CampoForm>
        {postos.length > 0 && (
          <EscolhaDosPostosDoRelogio valor={postos} aoMudar={setPostos} clienteId={clienteId} lugares={lugares} />
        )}
      </div>
    </Janela>
  )
}
