/*
 * Lists the people leaving in the month, with what goes into their termination settlement and what
 * needs checking before it is paid. `SaidasDoMes` works out the two warnings, already paid in a
 * closed payroll and changed since confirmation, and uses them both for the section's tone and for
 * each item. `ListaDasSaidas` adds the entries still open after the exit, read live from the
 * collection. The button on an item passes the person's id back up, where the settlement dialog is
 * opened.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { AcertoAberto } from '@/afastamentos/rescisao/AcertoDaFicha'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { folhaFechadaVigente, linhaDaPessoa } from '../../folhaFechada'
import { emAberto, type LinhaEmAberto, textosEmAberto } from '../../lancamentos/emAberto'
import { fraseDosValesNaSaida, variaveisDoMesDaSaida } from '../../rescisao/mesDaSaida'
import { fraseDoQueMudou } from '../../rescisao/rescisaoConfirmada'
import { lancadosNoTermo } from '../conferencias/lancamentos'
import { recebemPeloTermo } from '../passosDoMes'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'

interface PropsDoItem {
  pessoa: PessoaDaPrevia
  /** O que fica por pagar e por descontar depois deste mês. */
  aberto: readonly LinhaEmAberto[]
  /**
   * True when the closed payroll of the month has a line for this person.
   */
  foiPaga: boolean
  /** O que mudou desde que se confirmou o termo; vazio se nada. */
  aRefazer: string
  aoAbrir: () => void
}

function ItemDaSaida({ pessoa, aberto, foiPaga, aRefazer, aoAbrir }: PropsDoItem) {
  const { func, diaDaSaida } = pessoa
  const { horaExtraCentavos, adicionalNoturnoCentavos, faltas } = variaveisDoMesDaSaida(pessoa)
  const dosVales = fraseDosValesNaSaida(pessoa)
  // Splits one list into its two sides, since each has its own sentence and is left out when
  // empty.
  const [porPagar, porDescontar] = [textosEmAberto(aberto, 'pagar'), textosEmAberto(aberto, 'descontar')]
  return (
    <li className="space-y-0.5 py-2 first:pt-0 last:pb-0">
      <p>
        <b className="font-medium">{func.nome}</b> · sai em {diaBr(diaDaSaida)}
      </p>
      <p className="text-slate-600 tabular-nums">
        Vão no termo: hora extra {formatarCentavos(horaExtraCentavos)} · adicional noturno{' '}
        {formatarCentavos(adicionalNoturnoCentavos)} · {faltas} falta(s)
      </p>
      {aRefazer && <p className="text-red-700">{aRefazer}</p>}
      {dosVales && <p className="text-amber-800">{dosVales}</p>}
      {porPagar.length > 0 && <p className="text-amber-800">Fica por pagar depois deste mês: {emLista(porPagar)}.</p>}
      {porDescontar.length > 0 && (
        <p className="text-amber-800">Fica por descontar depois deste mês: {emLista(porDescontar)}.</p>
      )}
      {foiPaga && (
        <p className="text-red-700">
          Este mês foi fechado COM esta pessoa: o saldo de salário pode ter sido pago na folha e no termo. Confira antes
          de pagar o termo.
        </p>
      )}
      <Botao variante="escritorio" onClick={aoAbrir}>
        Abrir o acerto de contas
      </Botao>
    </li>
  )
}

interface PropsDaLista extends Pick<Previa, 'saidas' | 'contexto'> {
  foiPaga: (pessoa: PessoaDaPrevia) => boolean
  aRefazer: (pessoa: PessoaDaPrevia) => string
  aoAbrir: (funcionarioId: string) => void
}

/**
 * Expects at least one person, as the parent ensures, because the ids go into an `in` filter. They
 * are sorted so that the same people in another order give the same filter. While the entries load
 * or after an error, items get an empty open list: the sentences about amounts left over are
 * missing then, which does not mean that nothing is open.
 */
function ListaDasSaidas({ saidas, contexto, foiPaga, aRefazer, aoAbrir }: PropsDaLista) {
  // A folha só lê os do mês e os que se repetem: o que se lançou para mais tarde lê-se com a lista aberta.
  const lancamentos = useCollection(
    'lancamentos_previa',
    onde('funcionarioId', 'in', saidas.map(({ func }) => func.id).sort()),
  )
  const daPessoa = agruparPor(lancamentos.data, ({ funcionarioId }) => funcionarioId)
  // The registered ficha is preferred when computing what is open; the `func` carried by the
  // preview is the fallback for an id not found there.
  const fichas = mapaPorId(contexto.registros.funcionarios)
  // Relies on everyone in `saidas` having an exit day; the assertion only silences the compiler
  // and checks nothing at run time.
  const aberto = ({ func, diaDaSaida }: PessoaDaPrevia) =>
    emAberto(
      {
        lancamentos: daPessoa.get(func.id) ?? [],
        ficha: fichas.get(func.id) ?? func,
        noTermo: lancadosNoTermo(contexto, func.id),
      },
      diaDaSaida!,
    )
  return (
    <>
      {lancamentos.erro && <ErroComTentar mensagem={mensagemDeErro(lancamentos.erro, 'ler o que fica em aberto')} />}
      <ul className="divide-y divide-slate-100">
        {saidas.map(pessoa => (
          <ItemDaSaida
            key={pessoa.func.id}
            pessoa={pessoa}
            aberto={lancamentos.carregando || lancamentos.erro ? [] : aberto(pessoa)}
            foiPaga={foiPaga(pessoa)}
            aRefazer={aRefazer(pessoa)}
            aoAbrir={() => aoAbrir(pessoa.func.id)}
          />
        ))}
      </ul>
    </>
  )
}

export function SaidasDoMes({ previa: { saidas, contexto, competencia } }: { previa: Previa }) {
  // Id of the person whose settlement is open, or null. The dialog is rendered outside the
  // section, so it survives the list becoming empty while someone works in it.
  const [noAcerto, setNoAcerto] = useState<string | null>(null)
  // Looks in the payroll of the person's own company, since one company may have closed the month
  // while another has not.
  const foiPaga = ({ func, empresaId }: PessoaDaPrevia) =>
    !!linhaDaPessoa(folhaFechadaVigente(contexto.fechadasDoMes, competencia, empresaId), func.id)
  // A person can have several rescisões; only the one that the ficha points to through
  // `rescisaoId` counts. Without a match the result is an empty string, which shows no warning.
  function aRefazer({ func }: PessoaDaPrevia): string {
    const rescisao = contexto.rescisoes.get(func.id)?.find(({ id }) => id === func.rescisaoId)
    return rescisao ? fraseDoQueMudou(rescisao, rescisao.mudouDepois) : ''
  }
  // One flagged person is enough to change the tone and ask the section to open.
  const pedeAtencao = saidas.some(pessoa => foiPaga(pessoa) || aRefazer(pessoa))
  return (
    <>
      {saidas.length > 0 && (
        <SecaoRecolhivel
          titulo="Saem neste mês"
          resumo={recebemPeloTermo(saidas.length)}
          tom={pedeAtencao ? 'atencao' : undefined}
          abrirQuando={pedeAtencao}
        >
          <ListaDasSaidas
            saidas={saidas}
            contexto={contexto}
            foiPaga={foiPaga}
            aRefazer={aRefazer}
            aoAbrir={setNoAcerto}
          />
        </SecaoRecolhivel>
      )}
      {noAcerto && <AcertoAberto funcionarioId={noAcerto} aoFechar={() => setNoAcerto(null)} />}
    </>
  )
}
