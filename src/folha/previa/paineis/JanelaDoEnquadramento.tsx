import { useState } from 'react'
import { NOMES_DAS_FUNCOES } from '@/convencoes/funcaoDoCargo'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useParametrosDP } from '../../parametros'
import { enquadramentoAGravar, perguntasDoEnquadramento } from '../enquadramento'
import type { Previa } from '../tipos'

export function JanelaDoEnquadramento({ previa, aoFechar }: { previa: Previa; aoFechar: () => void }) {
  const { salvar } = useParametrosDP()
  const avisar = useToast()
  const [aoAbrir] = useState(previa.contexto.config.enquadramentoDeCargos)
  const [perguntas] = useState(() =>
    perguntasDoEnquadramento(
      previa.pessoas.map(({ func }) => func.cargo ?? ''),
      aoAbrir,
    ),
  )
  const [respostas, setRespostas] = useState(() =>
    Object.fromEntries(perguntas.map(({ chave, funcaoAtual }) => [chave, funcaoAtual])),
  )
  const [gravando, setGravando] = useState(false)

  async function salvarEnquadramento() {
    setGravando(true)
    const { enquadramento, ficam } = enquadramentoAGravar(perguntas, respostas, aoAbrir)
    try {
      await salvar({ enquadramentoDeCargos: enquadramento }, { enquadramentoDeCargos: aoAbrir })
      avisar(
        ficam
          ? `${ficam} cargo(s) enquadrados. Vale para todo mundo que tem esses cargos.`
          : 'Enquadramento limpo — voltou a valer o que o sistema entende sozinho.',
        'success',
      )
      aoFechar()
    } catch (erro) {
      avisar(mensagemDeErro(erro, 'gravar o enquadramento'), 'error')
    } finally {
      setGravando(false)
    }
  }

  return (
    <Janela
      open
      onClose={aoFechar}
      title="Enquadrar os cargos"
      subtitulo="A função de cada cargo diz a categoria sindical, e dela vêm o piso e os benefícios."
      footer={
        <>
          <BotaoCancelar disabled={gravando} />
          <Botao disabled={gravando} onClick={salvarEnquadramento}>
            Salvar
          </Botao>
        </>
      }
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
