/*
 * Asks who is answering before the deployment form opens. What is typed stays raw in local state;
 * on submit it goes through comoRespondente, the result is checked by errosDoRespondente, and
 * aoComecar receives it only when neither field has an error. Otherwise the messages appear under
 * the fields and the first bad field takes the focus. The introduction changes its wording with
 * the number of areas the link covers.
 */
import { type FormEvent, useRef, useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Botao } from '@/data/ui/pagina/Botao'
import { identidadePadrao } from '@/shell/identidade/identidade'
import { type AreaDaImplantacao, areasDaImplantacao } from '../tipos'
import type { Respondente } from './contrato'
import { comoRespondente, errosDoRespondente } from './respondente'

interface Props {
  empresa: string
  setores: readonly AreaDaImplantacao[]
  aoComecar: (quem: Respondente) => void
}

/**
 * Gives undefined when the area is undefined or not in areasDaImplantacao.
 */
const rotuloDa = (setor: AreaDaImplantacao | undefined) => areasDaImplantacao.find(({ id }) => id === setor)?.rotulo

export function InicioDaImplantacao({ empresa, setores, aoComecar }: Props) {
  const [escrito, setEscrito] = useState<Respondente>({ nome: '', email: '' })
  const [erros, setErros] = useState<ErrosPorCampo<keyof Respondente>>({})
  const formulario = useRef<HTMLFormElement>(null)

  function comecar(evento: FormEvent) {
    evento.preventDefault()
    // The check runs on the converted value, and that same value is handed on, so what was
    // validated is exactly what the caller gets.
    const quem = comoRespondente(escrito)
    const novos = errosDoRespondente(quem)
    setErros(novos)
    // The order of this list decides the focus: with both fields wrong, nome wins. The form is
    // noValidate, so the browser does not step in before this code.
    const torto = (['nome', 'email'] as const).find(campo => novos[campo])
    if (torto) formulario.current?.querySelector<HTMLInputElement>(`[name="${torto}"]`)?.focus()
    else aoComecar(quem)
  }

  return (
    <form ref={formulario} noValidate onSubmit={comecar} className="cartao flex flex-col gap-4 p-5 sm:p-6">
      <div>
        <h1 className="text-xl font-semibold">Vamos começar</h1>
        <p className="mt-1 text-pretty text-slate-700">
          {empresa && `A ${empresa} vai começar a usar o ${identidadePadrao.nomeExibicao}. `}
          {setores.length > 1
            ? 'Estas perguntas são das cinco áreas da empresa; cada área também pode receber o próprio link.'
            : `Estas perguntas são da área ${rotuloDa(setores[0])}.`}{' '}
          Responda o que souber: as respostas são salvas na hora, e dá para parar e continuar depois pelo mesmo link.
        </p>
      </div>
      <CampoForm label="Seu nome" required error={erros.nome}>
        <CampoTexto
          name="nome"
          autoComplete="name"
          maxLength={120}
          value={escrito.nome}
          aoMudar={nome => setEscrito({ ...escrito, nome })}
        />
      </CampoForm>
      <CampoForm label="Seu e-mail" required error={erros.email} hint="Para a empresa saber quem respondeu.">
        <CampoTexto
          name="email"
          type="email"
          autoComplete="email"
          autoCapitalize="none"
          spellCheck={false}
          maxLength={200}
          value={escrito.email}
          aoMudar={email => setEscrito({ ...escrito, email })}
        />
      </CampoForm>
      <Botao type="submit" className="self-start">
        Começar
      </Botao>
    </form>
  )
}
