/*
 * Edits the list of functions and their values inside a collapsible block. It holds no copy of the
 * list: adding, changing and removing each build a new array and hand it to `mudar`, and the rows
 * are drawn again from `funcoes`. The one piece of state is whether the block starts open, which
 * depends on there being values left over from the previous validity.
 */
import { useState } from 'react'
import type { FuncaoDaTabela } from '@/convencoes/tipos'
import { quantidadeComNome } from '@/data/calendario/textos'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, NotaDoFormulario } from '@/data/ui/formulario/linhas'

interface Props {
  funcoes: readonly FuncaoDaTabela[]
  /**
   * Gets the complete new list, not the row that changed.
   */
  mudar: (funcoes: FuncaoDaTabela[]) => void
  /** Quantas ainda têm o valor da vigência anterior. */
  porCorrigir: number
}

/** São centenas numa convenção: uma linha por função, fechadas enquanto ninguém as procura. */
export function TabelaDeFuncoes({ funcoes, mudar, porCorrigir }: Props) {
  // Só ao abrir a janela: fecharia na primeira correção.
  const [abertaDeInicio] = useState(porCorrigir > 0)
  // `porCorrigir` is read live for the note, which counts down and then changes its text, while
  // `open` keeps its first value. As that prop does not change, React leaves alone what the person
  // opens or closes.
  return (
    <details open={abertaDeInicio} className="mt-3 text-sm">
      <summary className="cursor-pointer py-1 text-slate-700">
        Tabela de funções ({quantidadeComNome(funcoes.length, 'função', 'funções')})
      </summary>
      {porCorrigir > 0 ? (
        <NotaDoFormulario tom="atencao" className="my-2">
          {quantidadeComNome(porCorrigir, 'função ainda tem', 'funções ainda têm')} o valor da vigência anterior. O
          cargo com um destes nomes usa este valor antes dos pisos acima.
        </NotaDoFormulario>
      ) : (
        <NotaDoFormulario className="my-2">
          O cargo com um destes nomes usa este valor antes dos pisos acima.
        </NotaDoFormulario>
      )}
      <ul className="max-h-80 overflow-y-auto p-1">
        {funcoes.map((funcao, i) => {
          // `with` copies the array and puts a new object at position i, leaving the other rows as
          // the same objects. The window relies on this: an edited row is no longer one of the
          // initial objects and leaves the count of those to correct. The spread also keeps
          // `complemento`, which has no field here.
          const mudarFuncao = (campos: Partial<FuncaoDaTabela>) => mudar(funcoes.with(i, { ...funcao, ...campos }))
          // The key is the position because the name is being edited: with the name as key, each
          // letter typed would remount the input and lose the focus, and two new blank rows would
          // clash.
          return (
            <li key={`função ${i}`} className="flex flex-wrap items-start gap-2 py-1">
              <span className="min-w-0 flex-1 basis-56">
                <CampoTexto
                  aria-label={`${i + 1}ª função`}
                  value={funcao.nome}
                  aoMudar={nome => mudarFuncao({ nome })}
                />
                {funcao.complemento && <span className="text-xs text-slate-600">{funcao.complemento}</span>}
              </span>
              <CampoDinheiro
                className="w-36"
                aria-label={`Valor de ${funcao.nome || `${i + 1}ª função`}`}
                valueCents={funcao.centavos}
                aoMudar={centavos => mudarFuncao({ centavos })}
              />
              <BotaoRemover aria-label={`Remover ${funcao.nome}`} onClick={() => mudar(funcoes.toSpliced(i, 1))} />
            </li>
          )
        })}
      </ul>
      <BotaoAdicionar onClick={() => mudar([...funcoes, { nome: '', centavos: 0 }])}>
        Adicionar uma função
      </BotaoAdicionar>
    </details>
  )
}
