/*
 * Collects who signs for the company and then opens the drawing pad over the form. The confirmed
 * drawing travels with the trimmed name and role to aoAssinar, and the boolean it resolves to
 * decides whether the form closes or stays filled in for another try.
 */
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { CARGO_PADRAO_DO_EVENTO, nomeCompleto } from './assinaturaDaEmpresa'

export interface QuemAssinaPelaEmpresa {
  nome: string
  cargo: string
}

interface Props {
  ocupado: boolean
  /** Responde se a assinatura ficou gravada. */
  aoAssinar: (quem: QuemAssinaPelaEmpresa, rubrica: string) => Promise<boolean>
  aoFechar: () => void
}

/** Quem assina o termo pela empresa, e o desenho da assinatura. */
export function FormularioDaAssinaturaDaEmpresa({ ocupado, aoAssinar, aoFechar }: Props) {
  const { ator } = useAuth()
  // The signed-in person's name is only a starting value: useState reads it on the first render,
  // so a later change of ator does not overwrite what was typed.
  const [form, setForm] = useState({ nome: ator?.nome ?? '', cargo: CARGO_PADRAO_DO_EVENTO })
  const [desenhando, setDesenhando] = useState(false)
  // The state keeps the raw text and only these copies are trimmed. Trimming on each keystroke
  // would eat the space after "Ana" before "Lima" could be typed.
  const nome = form.nome.trim()
  const cargo = form.cargo.trim()

  async function assinar(rubrica: string) {
    const assinou = await aoAssinar({ nome, cargo }, rubrica)
    // The pad goes away on either answer, while the form closes on true alone. A rejected promise
    // skips both steps and leaves the pad open.
    setDesenhando(false)
    if (assinou) aoFechar()
  }

  return (
    <div className="flex flex-col gap-3">
      <GradeDoFormulario minimo="11rem">
        <CampoForm
          label="Nome completo de quem assina"
          error={!!nome && !nomeCompleto(nome) && 'Escreva nome e sobrenome.'}
        >
          <CampoTexto
            autoFocus
            autoComplete="name"
            maxLength={160}
            value={form.nome}
            aoMudar={novo => setForm({ ...form, nome: novo })}
          />
        </CampoForm>
        <CampoForm label="Cargo">
          <CampoTexto maxLength={160} value={form.cargo} aoMudar={novo => setForm({ ...form, cargo: novo })} />
        </CampoForm>
      </GradeDoFormulario>
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" onClick={aoFechar}>
          Cancelar
        </Botao>
        <Botao disabled={ocupado || !nomeCompleto(nome)} onClick={() => setDesenhando(true)}>
          {ocupado ? 'gravando…' : 'Desenhar assinatura'}
        </Botao>
      </div>
      {desenhando && (
        <AssinaturaPad
          variante="escritorio"
          titulo={`${nome} — pela empresa`}
          subtitulo={cargo || CARGO_PADRAO_DO_EVENTO}
          confirmarLabel="Confirmar assinatura ✔"
          aoConfirmar={assinar}
          aoCancelar={() => setDesenhando(false)}
        />
      )}
    </div>
  )
}
