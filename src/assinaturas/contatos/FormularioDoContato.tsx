/*
 * Edits one contact of the address book, or creates one when none is given. The draft keeps what
 * was typed; a normalized copy is derived from it on each render, and the checks, the search for a
 * repeated person and the write all work on normalized values. Saving runs the checks first, then
 * writes through the shared saving hook, and closes the window only when that reports success.
 */
import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import type { ContatoDeAssinatura, GrupoDeContatos } from '../tipos'
import { celularParaLer } from './celularParaLer'
import { type DadosDoContato, errosDoContato, indiceDeContatos, normalizarContato } from './contato'

/**
 * Normalizing an empty object gives the blank stored form, with nome as '' and grupos as []. A new
 * contact's draft starts from it, so the fields and the group boxes need no separate case.
 */
const VAZIO = normalizarContato({})

/** As frases da planilha começam no meio de outra; aqui cada uma está sozinha. */
const emFrase = (problema: string | false) => problema && `${comInicialMaiuscula(problema)}.`

interface Props {
  /** Nulo, é um contato novo. */
  contato: ContatoDeAssinatura | null
  /**
   * Searched for the same person before saving, without the contact under edit.
   */
  agenda: readonly ContatoDeAssinatura[]
  grupos: readonly GrupoDeContatos[]
  aoFechar: () => void
}

export function FormularioDoContato({ contato, agenda, grupos, aoFechar }: Props) {
  // The fields are picked by name so that id stays out of the draft, and the phone goes in as it
  // is read. The inner grupos holds the contact's group ids and hides the prop of the same name,
  // which lists the groups on offer.
  const { form, mudar, alterado, salvo } = useRascunho<DadosDoContato>(() => {
    const { nome, email, celular, cpf, empresa, cargo, observacao, grupos } = contato ?? VAZIO
    return { nome, email, celular: celularParaLer(celular), cpf, empresa, cargo, observacao, grupos }
  })
  // Built once, in the state initializer, so typing does not rebuild the index; later changes to
  // agenda do not reach it. Without the filter on id, an edited contact would be reported as a
  // repetition of itself.
  const [outros] = useState(() => indiceDeContatos(agenda.filter(({ id }) => id !== contato?.id)))
  const normalizado = normalizarContato(form)
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    // Here contato is the complaint about having neither e-mail nor phone, renamed because the
    // prop already has that name. It has no field of its own and shows under E-mail; it cannot
    // clash with the complaint about a malformed e-mail, since one needs that field empty and the
    // other filled.
    const { nome, email, celular, cpf, contato: semContato } = errosDoContato(normalizarContato(form))
    // The match may come from the CPF, the e-mail or the phone, so its message goes to the foot of
    // the form instead of to one field.
    const igual = outros.achar(normalizado)
    return {
      nome: emFrase(nome),
      email: emFrase(email) || emFrase(semContato),
      celular: emFrase(celular),
      cpf: emFrase(cpf),
      repetido: igual && `Esta pessoa já está na agenda como "${igual.nome}".`,
    }
  })
  const { gravar, gravando } = useGravacao()

  async function salvar() {
    // A true result means something has to be corrected: the window stays open and nothing is
    // written.
    if (cobrarErros()) return
    const gravado = await gravar(async () => {
      // The earlier values go through the same normalization as the new ones, because the draft
      // holds the phone in readable form. Otherwise '(21) 98765-4321' against '21987654321' would
      // look like a change nobody made.
      if (contato) await gravarEdicao('assinaturas_contatos', contato.id, normalizarContato(salvo), normalizado)
      else await addItem('assinaturas_contatos', normalizado)
      return 'Contato salvo.'
    }, 'salvar o contato')
    if (gravado) aoFechar()
  }

  // Ties a text field to the draft by its name. A null shows as '', and normalizarContato turns a
  // blank optional text back into null on saving.
  const texto = (campo: 'nome' | 'email' | 'celular' | 'cpf' | 'empresa' | 'cargo') => ({
    value: form[campo] ?? '',
    aoMudar: (valor: string) => mudar({ ...form, [campo]: valor }),
  })
  return (
    <Janela
      open
      size="lg"
      alterada={alterado}
      aoFechar={aoFechar}
      title={contato ? 'Editar contato' : 'Novo contato'}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto maxLength={120} {...texto('nome')} />
          </CampoForm>
          <CampoForm label="E-mail" error={erros.email}>
            <CampoTexto type="email" maxLength={160} {...texto('email')} />
          </CampoForm>
          <CampoForm label="Celular" error={erros.celular} hint="Por ele vão o link e o código no WhatsApp.">
            <CampoTexto type="tel" {...texto('celular')} />
          </CampoForm>
          <CampoForm label="CPF" error={erros.cpf} hint="Com ele, a pessoa o confirma ao assinar.">
            <CampoTexto inputMode="numeric" {...texto('cpf')} />
          </CampoForm>
          <CampoForm label="Empresa">
            <CampoTexto maxLength={120} {...texto('empresa')} />
          </CampoForm>
          <CampoForm label="Cargo">
            <CampoTexto maxLength={80} {...texto('cargo')} />
          </CampoForm>
          <CampoForm label="Observação" className={CAMPO_INTEIRO}>
            <CaixaDeTexto
              maxLength={500}
              value={form.observacao ?? ''}
              aoMudar={observacao => mudar({ ...form, observacao })}
            />
          </CampoForm>
        </GradeDoFormulario>
        {grupos.length > 0 && (
          <GrupoForm label="Grupos">
            <div className="grid gap-x-4 sm:grid-cols-2">
              {grupos.map(({ id, nome }) => (
                <LinhaDeMarcar
                  key={id}
                  checked={form.grupos.includes(id)}
                  aoMudar={com =>
                    mudar({ ...form, grupos: com ? [...form.grupos, id] : form.grupos.filter(outro => outro !== id) })
                  }
                >
                  {nome}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
        )}
        {erros.repetido && <NotaDoFormulario tom="erro">{erros.repetido}</NotaDoFormulario>}
      </div>
    </Janela>
  )
}
