/*
 * Registers an absence in two steps: choosing a person, then filling in the same form used in the
 * person's record. The chosen id decides which step is shown, and clearing it goes back to the
 * choice. The window does not save anything itself; the embedded absences component takes care of
 * the entry.
 */
import { useMemo, useState } from 'react'
import { AusenciasDe } from '@/afastamentos/ausencias/AusenciasDaFicha'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { compararTexto } from '@/data/texto/basico'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'

interface Props {
  pessoas: ReadonlyMap<string, Funcionario>
  aoFechar: () => void
}

export function JanelaRegistrarAtestado({ pessoas, aoFechar }: Props) {
  const [pessoaId, setPessoaId] = useState('')
  // Looked up on every render instead of being stored, so the form follows the current record. If
  // the person leaves the map, the window returns to the choice.
  const pessoa = pessoas.get(pessoaId)
  // Only people who are active can be chosen, in order of name. The detail line skips what is
  // missing: a role and number give "Vigia · mat. 123", and without a number just "Vigia".
  const opcoes = useMemo(
    () =>
      [...pessoas.values()]
        .filter(ficha => estaAtivaEm(ficha))
        .map(({ id, nome, cargo, matricula }) => ({
          id,
          nome,
          detalhe: [cargo, matricula && `mat. ${matricula}`].filter(Boolean).join(' · '),
        }))
        .sort((a, b) => compararTexto(a.nome, b.nome)),
    [pessoas],
  )
  return (
    <Janela
      open
      size="lg"
      title={pessoa ? `Registrar ausência — ${pessoa.nome}` : 'Registrar atestado'}
      aoFechar={aoFechar}
    >
      {pessoa ? (
        <div className="flex flex-col gap-3">
          <Botao variante="fantasma" className="self-start" onClick={() => setPessoaId('')}>
            ← Trocar a pessoa
          </Botao>
          <AusenciasDe pessoa={pessoa} paraRegistrar />
        </div>
      ) : (
        <div className="flex min-h-80 flex-col gap-3 text-sm text-slate-700">
          <p>1. Escolha a pessoa · 2. Lance o atestado aqui mesmo (datas, CID, médico e anexo).</p>
          <SeletorPessoa
            rotulo="Pessoa"
            opcoes={opcoes}
            valor=""
            aoMudar={setPessoaId}
            placeholder="Buscar pelo nome, matrícula ou cargo…"
            abrirAoMontar
          />
          <p className="text-xs text-slate-600">
            É o mesmo lançamento da aba Ausências da ficha: o CID, o médico, a conta dos dias pagos pela empresa e o
            afastamento pelo INSS.
          </p>
        </div>
      )}
    </Janela>
  )
}
