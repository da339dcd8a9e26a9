/*
 * Shows the unresolved requests of the outgoing queue and lets someone send again those that
 * stopped. The query brings them oldest first and up to a limit; a second sort, in memory, lifts
 * the ones awaiting a decision to the top. The same set that drives this sort decides which rows
 * get the button, so the two always agree.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { mandarDeNovo } from './acoesDoPainel'
import { ESTADOS_DA_SAIDA, rotuloDaSaida } from './rotulos'

/**
 * Serves both as the query limit and as the length at which the footer note appears, so the two
 * must change together.
 */
const A_VISTA = 50
/**
 * Each state listed here needs an entry in ESTADOS_DA_SAIDA, because the row reads its tone and
 * label without checking.
 */
const POR_RESOLVER = ['pendente', 'tomado', 'incerta', 'erro']
/**
 * The states that do not move on until a person acts. They must also be in POR_RESOLVER, or the
 * query would not bring them at all.
 */
const PEDE_DECISAO: ReadonlySet<string> = new Set(['incerta', 'erro'])

/** O que ainda não saiu, e o que só sai de novo se alguém mandar. */
export function FilaDeSaida() {
  // The limit applies to the oldest first, so in a long queue it is the newest requests that stay
  // out, including recent ones in error: the sort below only sees what was read.
  const { data, carregando, erro } = useCollection(
    'wa_qr_fila',
    onde('estado', 'in', POR_RESOLVER),
    ordenarPor('criadoEm', 'asc'),
    limitar(A_VISTA),
  )
  // One gravando for the whole list: while one request is being sent again, the buttons of the
  // other rows are disabled too.
  const { gravar, gravando } = useGravacao()
  // Copies before sorting, since sort changes the array in place and data belongs to the hook. If
  // b needs a decision and a does not, 1 - 0 is positive and b goes first; equal pairs give 0 and
  // keep the order by criadoEm, as the sort is stable.
  const itens = [...data].sort((a, b) => Number(PEDE_DECISAO.has(b.estado)) - Number(PEDE_DECISAO.has(a.estado)))
  // On a reading error the empty-queue message is held back, so a failure is not mistaken for a
  // queue with nothing in it.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="O computador do escritório faz um pedido de cada vez.">Fila de saída</CabecalhoDoCartao>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a fila')} />}
      {itens.length ? (
        <ul className="-my-2 divide-y divide-slate-200">
          {itens.map(item => (
            <li key={item.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 text-sm">
              <span className="min-w-0 flex-1 basis-52">
                <span className="font-medium text-slate-900">{rotuloDaSaida(item.tipo)}</span>
                {item.nome && <span className="text-slate-700"> · {item.nome}</span>}
                <span className="block text-xs text-slate-600">
                  {[dataHoraBr(item.criadoEm), item.motivo].filter(Boolean).join(' · ')}
                </span>
              </span>
              <Selo tom={ESTADOS_DA_SAIDA[item.estado].tom}>{ESTADOS_DA_SAIDA[item.estado].rotulo}</Selo>
              {PEDE_DECISAO.has(item.estado) && (
                <Botao
                  variante="secundario"
                  disabled={gravando}
                  onClick={() => gravar(() => mandarDeNovo(item), 'mandar de novo')}
                >
                  Mandar de novo
                </Botao>
              )}
            </li>
          ))}
        </ul>
      ) : (
        !erro && <MensagemVazia message={carregando ? 'Lendo a fila…' : 'Nada na fila.'} />
      )}
      {data.length >= A_VISTA && (
        <p className="mt-3 text-xs text-slate-600">Há mais pedidos na fila do que os {A_VISTA} que se mostram.</p>
      )}
    </SecaoDaPagina>
  )
}
