/*
 * Publishes the mirrors of the chosen people as one long job with progress and a stop button. The
 * choice is turned into people from espelhos.linhas, emFatias passes them to publicarUm, and each
 * outcome is added to a tally. That tally is announced at the end, whether the job finished, was
 * cut short or failed.
 */
import { useMemo, useState } from 'react'
import { EscolhaDeQuem } from '@/cadastro/equipe/EscolhaDeQuem'
import { escolhaDe, pessoasDaEscolha } from '@/cadastro/equipe/escolha'
import type { Publicacao } from '@/comunicacao/publicados/publicarNoPortal'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { emFatias } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { QuadroDoPonto } from '../conferir/useQuadroDoPonto'
import type { PessoaDoEspelho } from './linhasDoEspelho'
import { publicarEspelho } from './publicarEspelho'
import type { EspelhosDoMes } from './useEspelhosDoMes'

/**
 * With igual at 0 the second half is left out; publicado is mentioned even when it is 0.
 */
const frase = ({ publicado, igual }: Record<Publicacao, number>): string =>
  `${pluralizar(publicado, 'espelho publicado', 'espelhos publicados')}${igual ? `; ${pluralizar(igual, 'já estava', 'já estavam')} no portal` : ''}.`

interface Props {
  quadro: QuadroDoPonto
  espelhos: EspelhosDoMes
  /** Já escolhidos ao abrir. */
  quemRecebe: readonly string[]
  aoFechar: () => void
}

export function PublicarNoPortal({ quadro: { clientes, postos, empresas }, espelhos, quemRecebe, aoFechar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { andamento, rodar, parar } = useTrabalhoLongo()
  // quemRecebe is read only when the window mounts; a later change of the prop does not undo what
  // the user has picked since.
  const [quem, setQuem] = useState(() => escolhaDe(quemRecebe))
  const pessoas = useMemo(() => espelhos.linhas.map(({ pessoaDoEspelho }) => pessoaDoEspelho), [espelhos])
  const escolhidas = useMemo(() => pessoasDaEscolha(pessoas, quem), [pessoas, quem])

  async function publicar() {
    // Declared outside the try so that the catch can still tell how many were done before the
    // failure.
    const feitos = { publicado: 0, igual: 0 }
    const publicarUm = async ({ ficha }: PessoaDoEspelho) => {
      // ator! relies on the page, which offers this window only when podePublicar holds, and that
      // requires a sessao.ator.
      const desfecho = await publicarEspelho(ficha, espelhos, ator!.nome)
      // The outcome is itself the key of the tally, so the names here must match those of
      // Publicacao.
      feitos[desfecho]++
    }
    try {
      // The window closes only when rodar returns a truthy value; otherwise it stays open with the
      // choice intact, and the count is announced all the same.
      if (await rodar(passos => emFatias(escolhidas, publicarUm, passos))) aoFechar()
      notificar(frase(feitos))
    } catch (erro) {
      // Mirrors published before the error are not taken back, so the message adds the count to
      // the cause.
      notificar(`${mensagemDeErro(erro, 'publicar os espelhos')} Antes de parar: ${frase(feitos)}`, 'error')
    }
  }

  // The button is off with nobody chosen and also while a job is running, which keeps a second
  // click from starting another. The warning about an unfinished month appears from the current
  // month on, by comparing year-month text.
  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title="Publicar espelhos no portal"
      subtitulo={mesBr(espelhos.mes)}
      footer={
        <Botao disabled={!escolhidas.length || !!andamento} onClick={publicar}>
          Publicar {pluralizar(escolhidas.length, 'espelho', 'espelhos')}
        </Botao>
      }
    >
      <div className="flex flex-col gap-4">
        <Aviso gravidade="info">
          {espelhos.mes >= hoje().slice(0, 7) && 'Este mês ainda não acabou: o espelho sai só com os dias até hoje. '}
          Se o ponto de alguém mudou, o espelho novo toma o lugar do publicado e pede outra resposta; o que a pessoa
          respondeu fica guardado.
        </Aviso>
        <EscolhaDeQuem
          pessoas={pessoas}
          clientes={clientes}
          postos={postos}
          empresas={empresas}
          valor={quem}
          aoMudar={setQuem}
        />
        <BarraDeAndamento rotulo="Publicando os espelhos" andamento={andamento} aoParar={parar} />
      </div>
    </Janela>
  )
}
