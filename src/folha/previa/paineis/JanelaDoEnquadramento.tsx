/*
 * Shows a dialog with one select for each question that `perguntasDoEnquadramento` builds from the
 * cargos of the people in the preview. Answers stay in local state until Salvar, when
 * `enquadramentoAGravar` combines them with the questions and the configuration seen at opening.
 * That opening configuration is a fixed reference for the whole life of the dialog.
 */
import { useState } from 'react'
import { NOMES_DAS_FUNCOES } from '@/cadastro/cargos/funcaoDoCargo'
import { useParametrosDP } from '@/cadastro/parametros'
import { pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { enquadramentoAGravar, perguntasDoEnquadramento } from '../enquadramento'
import type { Previa } from '../tipos'

export function JanelaDoEnquadramento({ previa, aoFechar }: { previa: Previa; aoFechar: () => void }) {
  const { salvar } = useParametrosDP()
  const { gravar, gravando } = useGravacao()
  // Kept in state without a setter, so a `previa` that changes while the dialog is open does not
  // move the starting point that is also handed to `salvar`.
  const [aoAbrir] = useState(previa.contexto.config.enquadramentoDeCargos)
  // Computed once, on mount: the list must not change under someone who is answering it. People
  // without a cargo go in as an empty string.
  const [perguntas] = useState(() =>
    perguntasDoEnquadramento(
      previa.pessoas.map(({ func }) => func.cargo ?? ''),
      aoAbrir,
    ),
  )
  // Keyed by the same `chave` that the selects read and write.
  const [respostas, setRespostas] = useState(() =>
    Object.fromEntries(perguntas.map(({ chave, funcaoAtual }) => [chave, funcaoAtual])),
  )

  async function salvarEnquadramento() {
    const { enquadramento, ficam } = enquadramentoAGravar(perguntas, respostas, aoAbrir)
    await salvar({ enquadramentoDeCargos: enquadramento }, { enquadramentoDeCargos: aoAbrir })
    // With `ficam` at 3 the first sentence is returned; at 0 the second one is.
    return ficam
      ? `${ficam} cargo(s) enquadrados. Vale para todo mundo que tem esses cargos.`
      : 'Enquadramento limpo — voltou a valer o que o sistema entende sozinho.'
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Enquadrar os cargos"
      subtitulo="A função de cada cargo diz a categoria sindical, e dela vêm o piso e os benefícios."
      principal={{
        rotulo: 'Salvar',
        gravando,
        // Closes only when `gravar` resolves to something truthy; otherwise the dialog stays open
        // with the answers intact.
        aoClicar: async () => (await gravar(salvarEnquadramento, 'gravar o enquadramento')) && aoFechar(),
      }}
    >
      <div className="grid gap-3 sm:grid-cols-2">
        {perguntas.map(({ chave, cargo, pessoas }) => (
          <CampoForm key={chave} label={`${cargo} (${pluralizar(pessoas, 'pessoa', 'pessoas')})`}>
            <Selecao
              value={respostas[chave]}
              aoEscolher={valor => setRespostas({ ...respostas, [chave]: valor })}
              vazio="O que o sistema entender"
              opcoes={NOMES_DAS_FUNCOES}
            />
          </CampoForm>
        ))}
      </div>
    </Janela>
  )
}
