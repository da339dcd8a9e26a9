/*
 * Prints the schedule papers: given a target and a month, it reads the data, builds the HTML and
 * opens it. The target's type picks the builder from `PAPEIS`. Failures end as a toast, so the
 * returned promise does not normally reject and callers need no handling of their own.
 */
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { conhecedorDosPostos } from '@/data/empresa/escopo'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeLerFichaCompleta } from '@/sessao/permissoes/direitos'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { AlvoDoPapel } from './dadosDosPapeis'
import { lerDadosDosPapeis } from './lerDadosDosPapeis'
import { marcaDoPapelDaEscala } from './papeis/marca'
import { papelDiariasDoPosto, papelDiariasDoPrestador } from './papeis/papeisDasDiarias'
import { papelEscalaDoCliente } from './papeis/papelEscalaDoCliente'
import { papelMesDaPessoa } from './papeis/papelMesDaPessoa'
import { papelQuadroDoPosto } from './papeis/papelQuadroDoPosto'

/**
 * `oQue` completes the messages shown to the user, so it carries its article: "montar a escala do
 * mês".
 */
const PAPEIS = {
  posto: { montar: papelQuadroDoPosto, oQue: 'o quadro do posto' },
  diarias: { montar: papelDiariasDoPosto, oQue: 'as diárias do posto' },
  cliente: { montar: papelEscalaDoCliente, oQue: 'a escala do cliente' },
  pessoa: { montar: papelMesDaPessoa, oQue: 'a escala do mês' },
  prestador: { montar: papelDiariasDoPrestador, oQue: 'as diárias do mês' },
}

/** Lê o que o papel pede e o abre. Chame ainda no clique: depois de uma espera, o navegador bloquearia a janela. */
export function useImpressaoDaEscala(): (alvo: AlvoDoPapel, mes: Mes) => Promise<void> {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  // Those without the right to the full record read the reduced collection instead, and the papers
  // are built from that.
  const pessoas = podeLerFichaCompleta(role, permissoes, isSuperAdmin) ? 'funcionarios' : 'funcionarios_quadro'

  return async (alvo, mes) => {
    const { montar, oQue } = PAPEIS[alvo.tipo]
    // Null when the paper opens on the page itself, but also when the browser refuses the window;
    // `abrirPapel` receives it either way.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      const dados = await lerDadosDosPapeis(alvo, { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }, pessoas)
      const { marca } = marcaDoPapelDaEscala({ ...dados, ...alvo, identidade })
      const html = montar({ ...dados, marca, conhece: conhecedorDosPostos(ator, dados.contratos) }, alvo.alvoId)
      // An empty result is thrown so that it takes the same path as a failed read, which closes
      // the blank window.
      if (!html) throw new Error(`Não consegui montar ${oQue}: o cadastro não foi encontrado.`)
      const problema = abrirPapel(html, oQue, janela)
      // This problem is returned, not thrown, so the window is not closed here.
      if (problema) notify(problema, 'error')
    } catch (erro) {
      // Without this, a failure would leave the user with an empty tab.
      janela?.close()
      notify(mensagemDeErro(erro, `montar ${oQue}`), 'error')
    }
  }
}
