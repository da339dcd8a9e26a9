/*
 * Collects what happened when a client did not sign a paper and hands it to the caller, which does
 * the actual write. The whole form lives in one state object that matches `RegistroSemAssinatura`,
 * so it is passed on as it stands. `gravar` wraps the call: a rejection becomes a message inside
 * the window, and success closes it.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import type { PapelDeDesmobilizacao } from '../tipos'
import { type MotivoSemAssinatura, motivosSemAssinatura } from './registroDoPapel'

/**
 * One limit for the three free-text fields, applied through `texto`.
 */
const MAIOR_TEXTO = 180

/**
 * The texts are delivered exactly as typed, spaces included, and may be empty; trimming is left to
 * whoever receives the record.
 */
export interface RegistroSemAssinatura {
  motivo: MotivoSemAssinatura
  detalhe: string
  presentes: string
  comunicadoPor: string
}

interface Props {
  /**
   * Only the code is needed, for the title; which paper gets updated is decided inside
   * `aoRegistrar`.
   */
  doc: Pick<PapelDeDesmobilizacao, 'codigo'>
  aoFechar: () => void
  /**
   * Must return the promise of the write. The resolved value is ignored, but a rejection is what
   * keeps the window open and shows the error.
   */
  aoRegistrar: (registro: RegistroSemAssinatura) => Promise<unknown>
}

/**
 * `Object.entries` widens the keys to `string`, so the cast brings back the reason type that
 * `mudar` expects. The radio buttons follow the order of the entries in `motivosSemAssinatura`.
 */
const MOTIVOS = Object.entries(motivosSemAssinatura) as [MotivoSemAssinatura, string][]

export function JanelaSemAssinatura({ doc, aoFechar, aoRegistrar }: Props) {
  // One reason is already selected, so the record always carries a valid `motivo` even if the user
  // touches nothing.
  const [form, setForm] = useState<RegistroSemAssinatura>({
    motivo: 'recusou-assinar',
    detalhe: '',
    presentes: '',
    comunicadoPor: '',
  })
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({
    frase: falha => (falha instanceof Error && falha.message) || 'Não consegui registrar.',
    mostrarErro: setErro,
  })
  const mudar = (campos: Partial<RegistroSemAssinatura>) => setForm(atual => ({ ...atual, ...campos }))
  // Builds the props that are spread into each `CampoTexto`. For example, `texto('presentes')`
  // reads `form.presentes` and writes back to that key alone.
  const texto = (campo: 'detalhe' | 'presentes' | 'comunicadoPor') => ({
    value: form[campo],
    maxLength: MAIOR_TEXTO,
    aoMudar: (novo: string) => mudar({ [campo]: novo }),
  })

  // No field is checked beforehand: the form goes to `aoRegistrar` even with the three texts
  // empty.
  async function registrar() {
    const feito = await gravar(async () => {
      // Awaited so that the success sentence is returned only after the caller's write has
      // finished.
      await aoRegistrar(form)
      return 'Registrado. Reimprima o papel: o registro sai nele.'
    })
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={`Sem assinatura do cliente — ${doc.codigo}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar', fazendo: 'Registrando…', gravando, aoClicar: registrar }}
    >
      <div className="flex flex-col gap-4 text-sm">
        <p className="text-slate-700">
          O papel não fica preso esperando assinatura. Registre o que aconteceu: a data, a hora e o envio da lista ao
          contratante são o que sustenta a prova. Depois, <b>reimprima</b> — o registro sai impresso no lugar onde a
          assinatura estaria.
        </p>
        <GrupoForm label="O que aconteceu">
          {MOTIVOS.map(([id, rotulo]) => (
            <label key={id} className="alvo flex items-center gap-2.5 py-1">
              <input
                type="radio"
                name="sem-assinatura"
                className="size-4 accent-marca-600"
                checked={form.motivo === id}
                onChange={() => mudar({ motivo: id })}
              />
              {rotulo}
            </label>
          ))}
        </GrupoForm>
        <CampoForm label="Detalhe (opcional)">
          <CampoTexto {...texto('detalhe')} placeholder="ex.: o zelador informou que o síndico só volta na segunda" />
        </CampoForm>
        <CampoForm
          label="Quem da empresa estava presente"
          hint="Serve para reconstruir o que houve internamente. Contra o cliente, testemunha nossa vale pouco — quem sustenta a prova é o envio abaixo."
        >
          <CampoTexto {...texto('presentes')} placeholder="nomes, separados por vírgula" />
        </CampoForm>
        <CampoForm
          label="Como a lista foi enviada ao contratante"
          hint="É este campo que faz o registro valer para fora. Sem um canal com rastro (e-mail, protocolo ou AR), ele vale só dentro de casa — e o papel diz isso."
        >
          <CampoTexto {...texto('comunicadoPor')} placeholder="ex.: e-mail ao síndico em 12/03, às 16h40" />
        </CampoForm>
        {erro && (
          <p role="alert" className="text-red-700">
            {erro}
          </p>
        )}
      </div>
    </Janela>
  )
}
