/*
 * Shows the dialog that creates or edits a contracting client, including its invoice choice and
 * its list of contacts. All inputs, the contacts section too, write into one draft by partial
 * changes. Saving validates the draft against the list of existing clients, normalises it with
 * `contratanteParaGravar`, and then edits or adds the record. A notice inside the form reports a
 * CNPJ that is already registered and can hand that other record to the parent through `aoAbrir`.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { formatarCnpj } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { AvisoDeDocumentoExistente } from '@/data/ui/pessoas/repetidos'
import type { EventosConfig } from '../tipos'
import { ContatosDaCasa } from './ContatosDaCasa'
import { envioPadraoDoAmbiente, OPCOES_DE_ENVIO_DA_FATURA, rotuloDoEnvio } from './envioDaFatura'
import { contratanteParaGravar, errosDoContratante, formularioDoContratante } from './formularioDoContratante'

interface Props {
  /** Nulo num cadastro novo. */
  contratante: ClienteDeEvento | null
  /**
   * Used twice for the same purpose: the blocking check in `errosDoContratante` and the notice
   * shown while the form is being filled in.
   */
  todos: readonly ClienteDeEvento[]
  /**
   * Needed only to name the company default in the empty option of the invoice selector; it is not
   * written with the client.
   */
  cfg: EventosConfig
  /**
   * Passed straight to the notice about an existing document, so the parent decides how to switch
   * to the other record.
   */
  aoAbrir: (contratante: ClienteDeEvento) => void
  aoFechar: () => void
}

export function JanelaDoContratante({ contratante, todos, cfg, aoAbrir, aoFechar }: Props) {
  const { form, mudar, salvo, alterado } = useRascunho(() => formularioDoContratante(contratante))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoContratante(form, todos, contratante?.id))
  const { gravar, gravando } = useGravacao()
  // Only the given keys change; the rest comes from the latest draft supplied by `mudar`, not from
  // the values of this render.
  const campo = (mudanca: Partial<typeof form>) => mudar(antes => ({ ...antes, ...mudanca }))
  // Undefined while the client follows the company default, since the empty string matches no
  // option. The hint then disappears and the selector's empty option names the default instead.
  const envio = OPCOES_DE_ENVIO_DA_FATURA.find(o => o.valor === form.envioDaFatura)

  async function salvar() {
    // Must come before the conversion and the write: a truthy result means there are errors to
    // show, and nothing is stored.
    if (cobrarErros()) return
    const agora = contratanteParaGravar(form)
    const feito = await gravar(async () => {
      // The earlier state is normalised just like the new one. A stored name with a trailing
      // space, for instance, is trimmed on both sides and does not pass for an edit.
      if (contratante) await gravarEdicao('eventos_clientes', contratante.id, contratanteParaGravar(salvo), agora)
      else await addItem('eventos_clientes', agora)
      return 'Contratante salvo!'
    }, 'salvar o contratante')
    // A failed write leaves the dialog open, so what was typed can be saved again.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title={contratante?.nome || 'Novo contratante'}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Casa ou produtora" required error={erros.nome} className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => campo({ nome })} />
          </CampoForm>
          <CampoForm label="CNPJ" error={erros.cnpj}>
            <CampoTexto value={form.cnpj} aoMudar={cnpj => campo({ cnpj: formatarCnpj(cnpj) })} />
          </CampoForm>
          <CampoForm label="Situação">
            <Selecao value={form.status} opcoes={['Ativo', 'Inativo']} aoEscolher={status => campo({ status })} />
          </CampoForm>
          <div className={CAMPO_INTEIRO}>
            <AvisoDeDocumentoExistente
              colecao="eventos_clientes"
              dados={{ cnpj: form.cnpj }}
              // O cadastro novo entra na lista antes de a janela se fechar: não é repetido de si mesmo.
              itens={gravando ? [] : todos}
              editId={contratante?.id}
              aoAbrir={aoAbrir}
            />
          </div>
          <CampoForm label="Contato principal">
            <CampoTexto maxLength={120} value={form.contatoNome} aoMudar={contatoNome => campo({ contatoNome })} />
          </CampoForm>
          <CampoForm label="Telefone">
            <CampoTexto
              type="tel"
              value={form.telefone}
              aoMudar={telefone => campo({ telefone: mascaraDeTelefone(telefone) })}
            />
          </CampoForm>
          <CampoForm label="E-mail" hint="Recebe a fatura." error={erros.email}>
            <CampoTexto type="email" maxLength={160} value={form.email} aoMudar={email => campo({ email })} />
          </CampoForm>
          <CampoForm label="O que vai com a fatura" hint={envio?.explica}>
            <Selecao
              value={form.envioDaFatura}
              vazio={`O padrão da empresa: ${rotuloDoEnvio(envioPadraoDoAmbiente(cfg)).toLowerCase()}`}
              opcoes={OPCOES_DE_ENVIO_DA_FATURA}
              aoEscolher={envioDaFatura => campo({ envioDaFatura })}
            />
          </CampoForm>
          <CampoForm label="Observações" className={CAMPO_INTEIRO}>
            <CaixaDeTexto maxLength={1000} value={form.observacoes} aoMudar={observacoes => campo({ observacoes })} />
          </CampoForm>
        </GradeDoFormulario>
        <ContatosDaCasa
          contatos={form.contatos}
          contatoNome={form.contatoNome}
          telefone={form.telefone}
          aoMudar={contatos => campo({ contatos })}
        />
      </div>
    </Janela>
  )
}
