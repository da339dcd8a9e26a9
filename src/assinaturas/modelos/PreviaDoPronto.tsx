/*
 * Shows a ready-made library text in a window before the company copies it. The text is assembled
 * into HTML with the company's visual identity and one sample signer, and the main button hands
 * the decision to aoUsar; nothing is copied here. ocupado puts that button in its saving state
 * while the parent works.
 */
import { useMemo } from 'react'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { montarPapelDoTexto } from '../campos/papelDoTexto'
import { ROTULOS_DOS_PAPEIS } from '../envelope/constantes'
import { PreviaDoDocumento } from '../pecas/PreviaDoDocumento'
import type { ModeloDaBiblioteca } from './biblioteca'

interface Props {
  termo: ModeloDaBiblioteca
  ocupado: boolean
  aoUsar: () => void
  aoFechar: () => void
}

export function PreviaDoPronto({ termo, ocupado, aoUsar, aoFechar }: Props) {
  const identidade = useIdentidadeVisual()
  // Rebuilt just when the term or the identity changes, so toggling ocupado does not assemble the
  // paper again. The signer has an empty name because no one has been chosen yet; the label
  // "Colaborador" identifies the place.
  const html = useMemo(
    () =>
      montarPapelDoTexto({
        texto: termo,
        modo: termo.modo,
        // Sem valores, cada dado aparece pelo nome, entre colchetes.
        valores: {},
        marca: marcaDaIdentidade(identidade),
        signatarios: [{ nome: '', rotulo: 'Colaborador', papel: 'assinar' }],
      }).html,
    [termo, identidade],
  )
  return (
    <Janela
      open
      size="xl"
      aoFechar={aoFechar}
      title={termo.nome}
      sair="Fechar"
      principal={{ rotulo: 'Usar este modelo', fazendo: 'Copiando…', gravando: ocupado, aoClicar: aoUsar }}
    >
      <div className="flex flex-col gap-3">
        <NotaDoFormulario>
          {`Texto-base — revise com o seu jurídico. Os dados entre colchetes vêm da ficha de quem recebe (ou você preenche no envio). Papel: ${ROTULOS_DOS_PAPEIS.assinar.toLowerCase()} pelo colaborador.`}
        </NotaDoFormulario>
        <PreviaDoDocumento html={html} altura={560} />
      </div>
    </Janela>
  )
}
