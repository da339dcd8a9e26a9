/*
 * Lists the people whose pay would change if a reopened payment were recalculated, and lets the
 * user choose between everyone and only those marked. It keeps no state: each action builds a new
 * choice and hands it to aoEscolher, and what is shown comes back through the props. With everyone
 * chosen, the boxes appear checked and locked.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import type { EscolhaDaReaberta, QuemMudaria } from './escolhaDaReaberta'

const ALCANCES = [
  {
    valor: 'escolhidos',
    titulo: 'Só as pessoas marcadas',
    ajuda: 'As outras ficam com o que já tinham.',
  },
  { valor: 'todos', titulo: 'Todo mundo', ajuda: 'A empresa inteira, com o cadastro e o ponto de hoje.' },
] as const

/**
 * The difference is spelled out only for someone who will be recalculated. Paid 1,000.00 and worth
 * 1,100.00 today, the text says 100.00 is missing; the other way round it says 100.00 was
 * overpaid, and only then is doPagoAMais added.
 */
function contaDeQuemMudaria(
  { pagoCentavos: pago, deHojeCentavos: deHoje }: QuemMudaria,
  recalcula: boolean,
  doPagoAMais = '',
): string {
  const conta = `pago ${formatarCentavos(pago)}; hoje daria ${formatarCentavos(deHoje)}`
  if (!recalcula || pago === deHoje) return conta
  const diferenca = formatarCentavos(Math.abs(deHoje - pago))
  return deHoje > pago ? `${conta} — faltam ${diferenca}` : `${conta} — ${diferenca} pagos a mais${doPagoAMais}`
}

interface Props {
  mudariam: readonly QuemMudaria[]
  /**
   * Null means everyone is recalculated. An empty list is different: it means the choice is by
   * person and nobody is marked.
   */
  escolhidos: readonly string[] | null
  escolha: EscolhaDaReaberta
  aoEscolher: (escolha: EscolhaDaReaberta) => void
  /** Como continua a frase de quem recebeu a mais. */
  doPagoAMais?: string
}

/** Num pagamento reaberto, quem hoje sairia diferente, e a escolha de quem se recalcula. */
export function QuemRecalcular({ mudariam, escolhidos, escolha, aoEscolher, doPagoAMais }: Props) {
  // The id is taken out before it is put back, so marking the same person twice leaves no
  // duplicate. The rest of the choice, including its reach, is kept.
  const marcar = (id: string, marcada: boolean) =>
    aoEscolher({ ...escolha, marcadas: [...escolha.marcadas.filter(outra => outra !== id), ...(marcada ? [id] : [])] })
  return (
    <>
      <CartoesDeOpcao
        rotulo="Quem recalcular"
        valor={escolhidos ? 'escolhidos' : 'todos'}
        opcoes={ALCANCES}
        aoMudar={alcance => aoEscolher({ ...escolha, alcance })}
      />
      {!mudariam.length && <p className="text-slate-600">A conta de ninguém mudou.</p>}
      <div className="max-h-72 overflow-y-auto empty:hidden">
        <ListaLonga itens={mudariam} idDe={({ id }) => id}>
          {quem => (
            <LinhaDeMarcar
              checked={escolhidos?.includes(quem.id) ?? true}
              disabled={!escolhidos}
              detalhe={contaDeQuemMudaria(quem, escolhidos?.includes(quem.id) ?? true, doPagoAMais)}
              aoMudar={marcada => marcar(quem.id, marcada)}
            >
              {quem.nome}
            </LinhaDeMarcar>
          )}
        </ListaLonga>
      </div>
    </>
  )
}
