/*
 * Presents a batch of declarations, first as progress while it is read or saved and then as a list
 * with the fate of each file. `LoteDeDeclaracoes` takes the results already matched, gets the
 * counts from `resumoDoLote` and the heading sentence from `fraseDoLote`, and gives each result a
 * line. The icon, the name and the explanation of a line all derive from its `estado` and the
 * fields that come with it. Nothing is saved here: the two buttons call back to the parent.
 */
import { CircleCheck, CircleHelp, CircleX, Copy, FileX, type LucideIcon } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { fraseDoLote, type ResultadoDoLote, resumoDoLote } from './casarLoteDeDeclaracoes'
import { oQueFicaNoCadastro } from './declaracaoDaPf'
import type { AndamentoDoLote } from './useConferenciaDaPf'

/**
 * One entry per state, enforced by the type: a state added to `ResultadoDoLote` needs its icon
 * here before it compiles.
 */
const ICONES: Record<ResultadoDoLote['estado'], [icone: LucideIcon, cor: string]> = {
  pronto: [CircleCheck, 'text-emerald-600'],
  impedido: [CircleX, 'text-red-600'],
  'sem-dono': [CircleHelp, 'text-amber-600'],
  repetido: [Copy, 'text-slate-500'],
  ilegivel: [FileX, 'text-red-600'],
}

function explicacao(resultado: ResultadoDoLote): string {
  // Joins the texts of one gravity. Only the `pronto` and `impedido` results carry `divergencias`,
  // hence the `in` test, which also narrows the type. For an `impede`, what stays in the record is
  // added after the text, as nothing will be saved for that person.
  const textosDe = (gravidade: string) =>
    'divergencias' in resultado
      ? resultado.divergencias
          .filter(d => d.gravidade === gravidade)
          .map(d => (gravidade === 'impede' ? d.texto + oQueFicaNoCadastro(d, resultado.alvo) : d.texto))
          .join(' · ')
      : ''
  switch (resultado.estado) {
    case 'pronto': {
      // Empty when no divergence is a `corrigir`, and that is what chooses between the two
      // sentences.
      const correcoes = textosDe('corrigir')
      return correcoes ? `pronto — vai corrigir: ${correcoes}` : 'pronto — cadastro já bate com a PF'
    }
    case 'impedido':
      return `NÃO vou gravar: ${textosDe('impede')}`
    case 'sem-dono':
      return `O CPF desta declaração (${formatarCpf(resultado.declaracao.cpf)}) não é de ninguém da fila de vigilantes. Confira o cadastro dessa pessoa.`
    case 'repetido':
      return 'Já veio outra declaração desta mesma pessoa neste lote — usei a primeira.'
    case 'ilegivel':
      return `Não consegui ler: ${resultado.motivo}`
  }
}

function nomeDoResultado(resultado: ResultadoDoLote): string {
  // The name in the record comes first. Without an owner, the name on the declaration serves, and
  // if that is empty or the file was unreadable, the file name does.
  if ('alvo' in resultado) return resultado.alvo.nome
  return (resultado.estado === 'sem-dono' && resultado.declaracao.nome) || resultado.arquivo
}

const LinhaDoResultado = ({ resultado }: { resultado: ResultadoDoLote }) => {
  const [Icone, cor] = ICONES[resultado.estado]
  // When the name fell back to the file name, the second span is left out so that it is not shown
  // twice.
  const nome = nomeDoResultado(resultado)
  return (
    <li className="flex items-start gap-2.5 py-2 text-sm">
      <Icone aria-hidden size={17} className={juntarClasses('mt-0.5 shrink-0', cor)} />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap gap-x-2">
          <span className="font-medium text-slate-900">{nome}</span>
          {nome !== resultado.arquivo && <span className="min-w-0 truncate text-slate-500">{resultado.arquivo}</span>}
        </p>
        <p className="text-slate-700">{explicacao(resultado)}</p>
      </div>
    </li>
  )
}

/**
 * The sentence with `role="status"` already tells the count to screen readers, so the bar is
 * hidden from them.
 */
export const AndamentoDasDeclaracoes = ({ oQue, feitos, total }: AndamentoDoLote) => (
  <Cartao>
    <p role="status" className="text-sm text-slate-700 tabular-nums">
      {oQue === 'lendo' ? 'Lendo' : 'Gravando'} as declarações: {feitos} de {total}…
    </p>
    <progress aria-hidden max={total} value={feitos} className="mt-2 h-1.5 w-full accent-marca-600" />
  </Cartao>
)

interface PropsDoLote {
  resultados: readonly ResultadoDoLote[]
  aoGravar: () => void
  aoDescartar: () => void
}

export function LoteDeDeclaracoes({ resultados, aoGravar, aoDescartar }: PropsDoLote) {
  // The save button counts only the ready ones and vanishes at zero: of five files with one ready,
  // it says Gravar 1. Lines are keyed by position, as the same file name may come twice.
  const resumo = resumoDoLote(resultados)
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio={fraseDoLote(resumo)}
        acoes={
          <>
            <Botao variante="secundario" onClick={aoDescartar}>
              Descartar
            </Botao>
            {resumo.prontos > 0 && <Botao onClick={aoGravar}>Gravar {resumo.prontos}</Botao>}
          </>
        }
      >
        Declarações lidas
      </CabecalhoDoCartao>
      <ul className="-my-2 divide-y divide-slate-100">
        {resultados.map((resultado, i) => (
          <LinhaDoResultado key={i} resultado={resultado} />
        ))}
      </ul>
    </Cartao>
  )
}
