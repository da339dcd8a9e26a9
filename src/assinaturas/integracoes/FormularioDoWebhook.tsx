/*
 * Dialog for creating or editing a webhook address. It works on its own copy of the webhook it
 * receives: fields change that copy through mudar, and Salvar checks it before handing it whole to
 * aoSalvar. It neither talks to the server nor closes itself after saving; both belong to the
 * parent.
 */
import { useState } from 'react'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import type { Webhook } from '../contratos'
import { EVENTOS_DO_DOCUMENTO, enderecoDeWebhookValido } from '../envelope/provas'
import type { EventoDoDocumento } from '../tipos'

/**
 * A null id marks an address that hasn't been saved yet.
 */
export type EdicaoDoWebhook = Pick<Webhook, 'id' | 'url' | 'eventos' | 'ativo' | 'escopo'>

/**
 * A function rather than a constant, so each new form starts from its own object and its own list
 * of events.
 */
export const webhookNovo = (): EdicaoDoWebhook => ({
  id: null,
  url: '',
  eventos: ['documento.concluido'],
  ativo: true,
  escopo: 'api',
})

const ESCOPOS = { api: 'Só os criados pela API', todos: 'Todos os da empresa' }

/**
 * Each key belongs to the field that shows its sentence; false means the field is fine.
 */
const errosDoWebhook = ({ url, eventos }: EdicaoDoWebhook) => ({
  url:
    !enderecoDeWebhookValido(url.trim()) &&
    'O endereço tem de começar com "https://" e ser de um servidor da internet, sem usuário nem senha.',
  eventos: !eventos.length && 'Escolha ao menos um acontecimento.',
})

interface Props {
  webhook: EdicaoDoWebhook
  salvando: boolean
  aoSalvar: (webhook: EdicaoDoWebhook) => void
  aoFechar: () => void
}

export function FormularioDoWebhook({ webhook, salvando, aoSalvar, aoFechar }: Props) {
  // The prop is read only when the form mounts. Later changes to it don't reach the fields, so the
  // parent has to mount the form afresh for each address.
  const [form, setForm] = useState(webhook)
  // Builds on the form of the current render: two calls in the same handler would keep only the
  // second change, so what changes together goes in one call.
  const mudar = (mudanca: Partial<EdicaoDoWebhook>) => setForm({ ...form, ...mudanca })
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoWebhook(form))
  // Unticking the only event leaves an empty list, which is allowed while editing and refused on
  // saving.
  const marcar = (evento: EventoDoDocumento, marcado: boolean) =>
    mudar({ eventos: marcado ? [...form.eventos, evento] : form.eventos.filter(outro => outro !== evento) })

  return (
    <Janela
      open
      title={webhook.id ? 'Editar endereço' : 'Novo endereço'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando: salvando, aoClicar: () => !cobrarErros() && aoSalvar(form) }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Endereço do seu sistema" required error={erros.url}>
          <CampoTexto
            inputMode="url"
            placeholder="https://sistema.com.br/avisos"
            value={form.url}
            aoMudar={url => mudar({ url })}
          />
        </CampoForm>
        <CampoForm label="De que documentos">
          <Selecao
            opcoes={ESCOPOS}
            value={form.escopo}
            aoEscolher={escopo => mudar({ escopo: escopo === 'todos' ? 'todos' : 'api' })}
          />
        </CampoForm>
        <GrupoForm label="Avisar quando" required error={erros.eventos}>
          {(Object.entries(EVENTOS_DO_DOCUMENTO) as [EventoDoDocumento, string][]).map(([evento, rotulo]) => (
            <LinhaDeMarcar
              key={evento}
              checked={form.eventos.includes(evento)}
              aoMudar={marcado => marcar(evento, marcado)}
            >
              {rotulo}
            </LinhaDeMarcar>
          ))}
        </GrupoForm>
        <LinhaDeMarcar
          checked={form.ativo}
          aoMudar={ativo => mudar({ ativo })}
          detalhe="Desligado, os avisos não saem nem esperam."
        >
          Ligado
        </LinhaDeMarcar>
      </div>
    </Janela>
  )
}
