/*
 * Edits a lead's contacts as a controlled list: the array belongs to the parent, and each change
 * goes up as a new array through aoMudar. Local state holds just the id of the card opened by
 * hand. CamposDoContato reports partial changes to one contact, and EditorDeContatos merges them
 * into the entry with that id, so ids must be unique within the list.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import type { ContatoDaOportunidade } from '@/cadastro/clientes/lead/tipos'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { erroDoEmail } from './formularioDoLead'

interface PropsDosCampos {
  contato: ContatoDaOportunidade
  /**
   * Carries just the fields that changed; whoever receives it merges them into the contact.
   */
  mudar: (mudanca: Partial<ContatoDaOportunidade>) => void
}

/**
 * Optional fields fall back to empty text so that the inputs stay controlled. The phone goes
 * through the mask on each change, so what reaches the contact is the masked text and not the raw
 * typing.
 */
export const CamposDoContato = ({ contato, mudar }: PropsDosCampos) => (
  <GradeDoFormulario minimo="13rem">
    <CampoForm label="Nome">
      <CampoTexto value={contato.nome} maxLength={120} aoMudar={nome => mudar({ nome })} />
    </CampoForm>
    <CampoForm label="Cargo" hint="Síndico, gestor de facilities, compras…">
      <CampoTexto value={contato.cargo ?? ''} maxLength={80} aoMudar={cargo => mudar({ cargo })} />
    </CampoForm>
    <CampoForm label="Telefone ou WhatsApp">
      <CampoTexto
        type="tel"
        placeholder="(21) 99999-0000"
        value={contato.telefone ?? ''}
        aoMudar={telefone => mudar({ telefone: mascaraDeTelefone(telefone) })}
      />
    </CampoForm>
    <CampoForm label="E-mail" error={erroDoEmail(contato)}>
      <CampoTexto type="email" value={contato.email ?? ''} maxLength={160} aoMudar={email => mudar({ email })} />
    </CampoForm>
  </GradeDoFormulario>
)

interface Props {
  contatos: readonly ContatoDaOportunidade[]
  aoMudar: (contatos: ContatoDaOportunidade[]) => void
  /** O principal se edita à parte; aqui, só os outros. */
  extras?: boolean
}

export function EditorDeContatos({ contatos, aoMudar, extras = false }: Props) {
  // Holds one id, so opening a card closes the one opened before. Empty text means that none was
  // opened by hand.
  const [aberto, setAberto] = useState('')
  // Replaces one contact by id and keeps the order; the others go up as the same objects.
  const mudar = (id: string, mudanca: Partial<ContatoDaOportunidade>) =>
    aoMudar(contatos.map(um => (um.id === id ? { ...um, ...mudanca } : um)))
  // Marking one contact clears the mark on the others: with A as principal, marking B gives B true
  // and leaves A without the key at all. Unmarking B writes false on B and keeps whatever mark the
  // others had, so a list with no principal is possible.
  const marcarPrincipal = (id: string, principal: boolean) =>
    aoMudar(
      contatos.map(({ principal: era, ...um }) =>
        um.id === id ? { ...um, principal } : { ...um, ...(era && !principal && { principal: era }) },
      ),
    )

  // The new contact goes to the end with a blank name, and its card opens at once so that there
  // are fields to fill in.
  function acrescentar() {
    const novo: ContatoDaOportunidade = { id: novoId(), nome: '' }
    // The first contact of an empty list starts as principal. With extras the principal is edited
    // elsewhere, so a contact added here doesn't take the mark even when the list is empty.
    if (!extras && !contatos.length) novo.principal = true
    aoMudar([...contatos, novo])
    setAberto(novo.id)
  }

  return (
    <div className="flex flex-col gap-3">
      {contatos.length === 0 && (
        <NotaDoFormulario>
          {extras
            ? 'Só o contato principal. Inclua quem mais participa da decisão.'
            : 'Nenhum contato. Quem decide a compra entra aqui.'}
        </NotaDoFormulario>
      )}
      {contatos.map((contato, i) => {
        const { id, nome, cargo, telefone, principal } = contato
        // A blank name gives way to the position, so an unnamed third card reads "Contato 3" and
        // its buttons still have something to announce. The number follows the current order and
        // changes when an earlier card is removed.
        const titulo = nome.trim() || `Contato ${i + 1}`
        // An e-mail error keeps the card open whatever its button was last told, so the faulty
        // field can't be folded out of sight. More than one card can be open at once for this
        // reason.
        const comErro = !!erroDoEmail(contato)
        return (
          <CartaoDeLinha
            key={id}
            titulo={principal ? `${titulo} · principal` : titulo}
            resumo={[cargo, telefone].filter(texto => texto?.trim()).join(' · ')}
            destaque={comErro ? 'erro' : undefined}
            acoes={
              <>
                <Botao
                  variante="escritorio"
                  aria-label={`${aberto === id ? 'Fechar' : 'Editar'}: ${titulo}`}
                  aria-expanded={aberto === id}
                  onClick={() => setAberto(aberto === id ? '' : id)}
                >
                  {aberto === id ? 'Fechar' : 'Editar'}
                </Botao>
                <BotaoRemover
                  aria-label={`Remover: ${titulo}`}
                  onClick={() => aoMudar(contatos.filter(um => um.id !== id))}
                />
              </>
            }
          >
            {(aberto === id || comErro) && (
              <>
                <CamposDoContato contato={contato} mudar={mudanca => mudar(id, mudanca)} />
                {!extras && (
                  <LinhaDeMarcar checked={!!principal} aoMudar={marcado => marcarPrincipal(id, marcado)}>
                    Contato principal
                  </LinhaDeMarcar>
                )}
              </>
            )}
          </CartaoDeLinha>
        )
      })}
      <BotaoAdicionar onClick={acrescentar}>{extras ? 'Adicionar outro contato' : 'Adicionar contato'}</BotaoAdicionar>
    </div>
  )
}
