/*
 * Edits the list of sizes of an item, which the parent owns. Sizes arrive by typing or from a
 * ready-made set, and both ways go through somar, which drops repeats before calling mudar. The
 * ready-made sets are offered just while the list is empty.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'

/**
 * The last set is computed: 13 steps starting at 34 give '34' to '46'.
 */
const GRADES: readonly { nome: string; tamanhos: readonly string[] }[] = [
  { nome: 'PP a XGG', tamanhos: ['PP', 'P', 'M', 'G', 'GG', 'XGG'] },
  { nome: 'Calça, 36 a 54', tamanhos: ['36', '38', '40', '42', '44', '46', '48', '50', '52', '54'] },
  { nome: 'Calçado, 34 a 46', tamanhos: Array.from({ length: 13 }, (_, i) => String(34 + i)) },
]

interface Props {
  grade: readonly string[]
  mudar: (grade: string[]) => void
}

export function GradeDeTamanhos({ grade, mudar }: Props) {
  const [digitado, setDigitado] = useState('')
  // The Set keeps the first occurrence and the order: ['P', 'M'] plus ['M', 'G'] gives ['P', 'M',
  // 'G']. Sizes must stay unique because each one is the React key of its chip and removal
  // compares by value.
  const somar = (tamanhos: readonly string[]) => mudar([...new Set([...grade, ...tamanhos])])
  // Spaces, commas and semicolons all separate, so "P, M;G" adds three sizes. The text is emptied
  // afterwards, so leaving the field after Enter adds nothing twice.
  function somarDigitados() {
    somar(digitado.split(/[\s,;]+/).filter(Boolean))
    setDigitado('')
  }
  return (
    <div className="flex flex-col gap-2">
      {grade.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {grade.map(tamanho => (
            <li
              key={tamanho}
              className="flex items-center rounded-md border border-slate-300 bg-white pl-2.5 text-sm font-medium"
            >
              {tamanho}
              <BotaoIcone
                title={`Tirar o tamanho ${tamanho}`}
                onClick={() => mudar(grade.filter(outro => outro !== tamanho))}
              >
                <X aria-hidden size={14} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      )}
      <div className="flex flex-wrap items-center gap-2">
        <CampoTexto
          aria-label="Acrescentar tamanhos"
          placeholder="P, M, G…"
          autoComplete="off"
          enterKeyHint="done"
          className="w-40"
          value={digitado}
          aoMudar={setDigitado}
          // Quem digita e já aperta "Salvar" não perde o tamanho.
          onBlur={somarDigitados}
          onKeyDown={evento => {
            if (evento.key !== 'Enter') return
            // Without this, Enter could also submit a form around the field.
            evento.preventDefault()
            somarDigitados()
          }}
        />
        {!grade.length &&
          GRADES.map(({ nome, tamanhos }) => (
            <Botao key={nome} variante="escritorio" onClick={() => somar(tamanhos)}>
              {nome}
            </Botao>
          ))}
      </div>
    </div>
  )
}
