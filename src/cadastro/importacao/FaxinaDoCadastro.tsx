/*
 * Lists two kinds of records to tidy up: those that look like import leftovers and those that seem
 * to belong to one person. FaxinaDoCadastro derives both lists from the same loaded collection and
 * passes them down. The first kind is removed in bulk through removerFichasSuspeitas, the second
 * one record at a time through ExcluirFichaModal. The right given by podeTirarFichas decides
 * whether the controls appear; without it the lists can still be read and the names still open the
 * record.
 */
import { Merge, Sparkles, Trash2 } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { formatarCpf } from '@/data/texto/documento'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useNavegar } from '@/shell/inicio/navegar'
import { podeTirarFichas } from '../saida/direitos'
import { ExcluirFichaModal } from '../saida/ExcluirFichaModal'
import type { Funcionario } from '../tipos'
import {
  type FichaSuspeita,
  type FichasRepetidas,
  fichasRepetidas,
  fichasSuspeitas,
  MOTIVOS_DA_FAXINA,
} from './faxinaCadastro'
import { removerFichasSuspeitas } from './removerFichasSuspeitas'

/**
 * Badge tone for each gravity. With satisfies the values are checked as Tom but the keys stay
 * literal, so a gravity added elsewhere and missing here shows up as a type error where TOM is
 * indexed.
 */
const TOM = { lixo: 'grave', duvida: 'atencao', incompleta: 'neutro' } satisfies Record<string, Tom>

const useAbrirFicha = () => {
  const navegar = useNavegar()
  // Encoding keeps an id inside the ficha parameter even if it has reserved characters: "a&b" goes
  // as "a%26b" instead of starting another parameter.
  return (id: string) => void navegar(`/app/funcionarios?ficha=${encodeURIComponent(id)}`)
}

const NomeQueAbre = ({ ficha }: { ficha: Pick<Funcionario, 'id' | 'nome'> }) => {
  const abrir = useAbrirFicha()
  return (
    <button
      type="button"
      onClick={() => abrir(ficha.id)}
      className="max-w-full truncate rounded text-left font-medium text-slate-900 hover:text-marca-700 hover:underline"
    >
      {ficha.nome || 'Sem nome'}
    </button>
  )
}

/**
 * The selection is a set of ids rather than records, so it survives a refreshed suspeitas list.
 * The parent mounts this only when the list has items.
 */
function Suspeitas({ suspeitas, podeRemover }: { suspeitas: readonly FichaSuspeita[]; podeRemover: boolean }) {
  const notify = useToast()
  const [escolhidas, setEscolhidas] = useState<ReadonlySet<string>>(new Set())
  const [andamento, setAndamento] = useState<{ feitas: number; total: number } | null>(null)
  // A ref, not state: the running removal holds closures from the render that started it, and a
  // state value would stay frozen there while the ref shows the click on "Parar".
  const parou = useRef(false)
  // Ids that have left the list drop out here. With three ids ticked and one of those records gone
  // from suspeitas, aRemover has two, and the button, the question and the removal all follow that
  // number.
  const aRemover = suspeitas.filter(({ id }) => escolhidas.has(id))
  // Comparing lengths is enough because aRemover is a subset of suspeitas. An empty list would
  // give 0 === 0 and tick the box.
  const todas = aRemover.length === suspeitas.length

  const alternar = (id: string) => {
    // Works on a copy because React compares state by reference and would not render again for the
    // same Set changed in place.
    const novas = new Set(escolhidas)
    // Set.delete returns true when the id was there, so a single call both unticks it and tells
    // whether it has to be added.
    if (!novas.delete(id)) novas.add(id)
    setEscolhidas(novas)
  }

  // Works on aRemover as it was at the click. The closure keeps that list through the question and
  // the whole run, so the number confirmed, the total shown and the records sent stay the same
  // even if the collection changes meanwhile.
  async function remover() {
    const quantas = quantidadeComNome(aRemover.length, 'cadastro', 'cadastros')
    const aceitou = await pedirConfirmacao({
      titulo: `Remover ${quantas}?`,
      tom: 'perigo',
      mensagem: 'Some a ficha, com a lotação e o rosto. Quem tem histórico fica.',
      confirmar: `Remover ${quantas}`,
    })
    if (!aceitou) return
    // Clears the stop left by an earlier run; without this, parar would answer true from the start
    // of the next one.
    parou.current = false
    const total = aRemover.length
    // A non-null andamento swaps the remove button for the counter and "Parar", and disables the
    // checkboxes, so the selection can't change during the run.
    setAndamento({ feitas: 0, total })
    const { aviso, restantes } = await removerFichasSuspeitas({
      fichas: aRemover,
      aoAndar: feitas => setAndamento({ feitas, total }),
      // Handed over as a function so that each call reads the flag afresh; passing its value would
      // fix it at false.
      parar: () => parou.current,
    })
    setAndamento(null)
    // What was not removed stays ticked, ready for another attempt without choosing again.
    setEscolhidas(new Set(restantes))
    notify(aviso.texto, aviso.tipo)
  }

  return (
    <SecaoDaPagina>
      <CartaoTitulo
        acoes={
          podeRemover &&
          (!andamento ? (
            <Botao
              variante={aRemover.length > 0 ? 'perigo' : 'secundario'}
              icone={<Trash2 aria-hidden size={16} />}
              disabled={aRemover.length === 0}
              onClick={remover}
            >
              Remover {aRemover.length || ''}
            </Botao>
          ) : (
            <>
              <span role="status" className="text-sm tabular-nums">
                Removendo: {andamento.feitas}/{andamento.total}
              </span>
              <Botao
                variante="secundario"
                onClick={() => {
                  // Only raises the flag. The counter stays on screen until removerFichasSuspeitas
                  // resolves and remover clears andamento.
                  parou.current = true
                }}
              >
                Parar
              </Botao>
            </>
          ))
        }
      >
        {quantidadeComNome(suspeitas.length, 'ficha parece', 'fichas parecem')} sobra de importação
      </CartaoTitulo>
      {podeRemover && (
        <label className="flex w-fit cursor-pointer items-center gap-3 py-2 text-sm text-slate-700">
          <input
            type="checkbox"
            checked={todas}
            disabled={andamento !== null}
            onChange={() => setEscolhidas(new Set(todas ? [] : suspeitas.map(({ id }) => id)))}
            className="size-4 accent-marca-600"
          />
          Marcar todas
        </label>
      )}
      <ListaLonga itens={suspeitas} idDe={({ id }) => id} className="divide-y divide-slate-200">
        {ficha => (
          <div className="flex items-start gap-3 py-2.5">
            {podeRemover && (
              <CaixaDaLinha
                rotulo={`Selecionar ${ficha.nome || 'ficha sem nome'}`}
                checked={escolhidas.has(ficha.id)}
                disabled={andamento !== null}
                aoMudar={() => alternar(ficha.id)}
                className="relative top-0.5"
              />
            )}
            <div className="min-w-0 flex-1 text-sm">
              <NomeQueAbre ficha={ficha} />
              <p className="text-slate-600">{ficha.explicacao}</p>
            </div>
            <Selo tom={TOM[MOTIVOS_DA_FAXINA[ficha.motivo].gravidade]}>{MOTIVOS_DA_FAXINA[ficha.motivo].selo}</Selo>
          </div>
        )}
      </ListaLonga>
    </SecaoDaPagina>
  )
}

interface PropsDasRepetidas {
  grupos: readonly FichasRepetidas[]
  /** Nula para quem não junta fichas. */
  juntar: ((ficha: Funcionario, grupo: FichasRepetidas) => void) | null
}

/**
 * Empty fields are filtered out before joining, so no separator is left hanging: cargo "Vigilante"
 * and matrícula "00123" without a CPF give "Vigilante · matrícula 00123". With none of the three,
 * the joined text is empty and the fallback is used.
 */
const oQueIdentifica = ({ cpf, cargo, matricula }: Funcionario): string =>
  [cpf && `CPF ${formatarCpf(cpf)}`, cargo, matricula && `matrícula ${matricula}`].filter(Boolean).join(' · ') ||
  'Só o nome'

function oQueTemEmComum({ tipo, membros }: FichasRepetidas): string {
  if (tipo === 'cpf') return 'Mesmo CPF'
  // The warning about different people needs a CPF on every member. If one has none, the numbers
  // can't tell them apart and the text stays at similar names.
  return membros.every(({ cpf }) => cpf)
    ? 'Nomes parecidos, mas cada um com o seu CPF: podem ser pessoas diferentes'
    : 'Nomes parecidos'
}

/**
 * The record named by sugeridoManterId gets a badge where the others get the button, so it can't
 * be merged into itself. In a group of three that includes it, two rows offer "Juntar". A null
 * juntar leaves those rows without a button.
 */
const Repetidas = ({ grupos, juntar }: PropsDasRepetidas) => (
  <SecaoDaPagina>
    <CartaoTitulo>
      {quantidadeComNome(grupos.length, 'pessoa parece ter', 'pessoas parecem ter')} mais de uma ficha
    </CartaoTitulo>
    <ListaLonga itens={grupos} idDe={({ chave }) => chave} className="divide-y divide-slate-200" alturaDoItem={130}>
      {grupo => (
        <div className="py-3">
          <p className="mb-1 text-xs text-slate-600">{oQueTemEmComum(grupo)}</p>
          <ul className="flex flex-col gap-2">
            {grupo.membros.map(ficha => (
              <li key={ficha.id} className="flex items-center gap-3 text-sm">
                <div className="min-w-0 flex-1">
                  <NomeQueAbre ficha={ficha} />
                  <p className="truncate text-slate-600">{oQueIdentifica(ficha)}</p>
                </div>
                {ficha.id === grupo.sugeridoManterId ? (
                  <Selo tom="ok">a mais completa</Selo>
                ) : (
                  juntar && (
                    <Botao
                      variante="escritorio"
                      icone={<Merge aria-hidden size={14} />}
                      aria-label={`Juntar ${ficha.nome} com a ficha mais completa`}
                      onClick={() => juntar(ficha, grupo)}
                    >
                      Juntar
                    </Botao>
                  )
                )}
              </li>
            ))}
          </ul>
        </div>
      )}
    </ListaLonga>
  </SecaoDaPagina>
)

/** As fichas que não são de gente e as que são da mesma pessoa. */
export function FaxinaDoCadastro({ data: fichas, carregando }: RespostaDaColecao<Funcionario>) {
  const { ator } = useAuth()
  const notify = useToast()
  const podeTirar = podeTirarFichas(ator)
  // Both searches depend on fichas alone, so opening or closing the merge window doesn't go
  // through the whole register again.
  const suspeitas = useMemo(() => fichasSuspeitas(fichas), [fichas])
  const repetidas = useMemo(() => fichasRepetidas(fichas), [fichas])
  // The group is kept along with the record because the modal needs its members and the id of the
  // one to keep. Null means the window is closed.
  const [aJuntar, setAJuntar] = useState<{ ficha: Funcionario; grupo: FichasRepetidas } | null>(null)

  // Must come before the check for empty lists, or a register still loading could be announced as
  // clean. Both early returns sit below the hooks, which React needs in the same order on each
  // render.
  if (carregando) return <Esqueleto linhas={6} altura="h-14" />
  if (!suspeitas.length && !repetidas.length)
    return (
      <Vazio
        icone={<Sparkles />}
        titulo="O cadastro está limpo"
        dica="Nenhuma ficha parece sobra de planilha, e ninguém parece ter duas."
      />
    )
  return (
    <>
      {suspeitas.length > 0 && <Suspeitas suspeitas={suspeitas} podeRemover={podeTirar} />}
      {repetidas.length > 0 && (
        <Repetidas grupos={repetidas} juntar={podeTirar ? (ficha, grupo) => setAJuntar({ ficha, grupo }) : null} />
      )}
      {aJuntar && (
        <ExcluirFichaModal
          ficha={aJuntar.ficha}
          fichas={aJuntar.grupo.membros}
          juntarCom={aJuntar.grupo.sugeridoManterId}
          aoFechar={() => setAJuntar(null)}
          aoTerminar={({ texto, tipo }) => {
            // Finishing closes the window and tells the outcome; closing it through aoFechar says
            // nothing.
            setAJuntar(null)
            notify(texto, tipo)
          }}
        />
      )}
    </>
  )
}
