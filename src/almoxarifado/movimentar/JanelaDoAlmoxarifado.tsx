/*
 * Registers a new stockroom from a name and hands its id to the caller. `salvar` checks the name,
 * writes the record, reports the id and closes, in that order.
 */
import { useState } from 'react'
import { addItem } from '@/data/gravacao/itens'
import { normalizarTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import type { LocalDoAlmoxarifado } from '../tiposDoMaterial'

/** Quem pode ter outro almoxarifado, além do central. */
export const podeCadastrarAlmoxarifado = (quem: Ator | null): boolean =>
  !!quem && temPapel(quem, 'Admin', 'Suprimentos')

interface Props {
  /** Os que já há. */
  locais: readonly LocalDoAlmoxarifado[]
  aoFechar: () => void
  /**
   * Called before the window closes, with the id of the new record.
   */
  aoCadastrar?: (localId: string) => void
}

export function JanelaDoAlmoxarifado({ locais, aoFechar, aoCadastrar }: Props) {
  const [nome, setNome] = useState('')
  const { gravar, gravando } = useGravacao()
  // Both names are normalised before comparing, so the match does not rest on the exact text
  // typed.
  const repetido = locais.some(local => normalizarTexto(local.nome) === normalizarTexto(nome))
  // The empty name is tested first, so one message appears at a time.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: (!nome.trim() && 'Dê um nome ao almoxarifado.') || (repetido && 'Já há um almoxarifado com este nome.'),
  }))

  async function salvar() {
    if (cobrarErros()) return
    // Filled by the callback of `addItem`, because the action given to `gravar` returns the
    // success text, not the id.
    let id = ''
    const feito = await gravar(async () => {
      const local = { nome: nome.trim(), tipo: 'almoxarifado', ativo: true }
      await addItem('almox_locais', local, novo => {
        id = novo
      })
      return 'Almoxarifado cadastrado.'
    }, 'cadastrar o almoxarifado')
    // When the write fails, the window stays open with the typed name, and the caller receives no
    // id.
    if (!feito) return
    aoCadastrar?.(id)
    aoFechar()
  }

  return (
    <Janela
      open
      title="Novo almoxarifado"
      subtitulo={`Hoje há ${locais.map(local => local.nome).join(', ')}.`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Cadastrar', gravando, aoClicar: salvar }}
    >
      <CampoForm label="Nome" required error={erros.nome} hint="O lugar onde o material fica: uma base, um depósito.">
        <CampoTexto maxLength={80} value={nome} aoMudar={setNome} />
      </CampoForm>
    </Janela>
  )
}
