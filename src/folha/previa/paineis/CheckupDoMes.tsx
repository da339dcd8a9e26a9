/*
 * Draws the findings of the payroll checkup, split into those that block, those that are
 * reservations and those that are just notes. The findings of the preview are joined with one
 * more, about rubrics that changed, worked out here; blocking ones stay in view and the others go
 * inside a fold. Cases start with a person's name, which becomes a link to the place of correction
 * when it points to a single record. Which parts are open is kept in one shared object, passed
 * down to the folds and short lists under separate keys.
 */
import { type ReactNode, useMemo, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoEspelhoDePonto } from '@/ponto/folhaManual/linkDoEspelhoDePonto'
import { lancadosComOutraIncidencia } from '../../lancamentos/rubricaLiberada'
import { useRubricasDaPrevia } from '../../lancamentos/useRubricasDaPrevia'
import { type AchadoDoCheckup, achado } from '../checkupDaFolha'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'
import { ListaCurta } from './ListaCurta'
import { type AbertosNoCheckup, useAbertosNoCheckup } from './useAbertosNoCheckup'

/**
 * More than one record under a name means namesakes, and then no link is made.
 */
type FichasPorNome = ReadonlyMap<string, readonly { id: string }[]>

const NIVEIS: Record<AchadoDoCheckup['nivel'], { rotulo: string; tom: Tom }> = {
  impede: { rotulo: 'impede', tom: 'grave' },
  ressalva: { rotulo: 'ressalva', tom: 'atencao' },
  nota: { rotulo: 'para saber', tom: 'neutro' },
}

/**
 * The time sheet has its own link; other destinations are tabs of the employee record, with
 * 'contrato' when the finding names none. The id is encoded because it goes into a query string.
 */
function ondeSeCorrige(onde: AchadoDoCheckup['corrigeEm'], funcionarioId: string, mes: Mes): string {
  if (onde === 'espelho') return linkDoEspelhoDePonto(funcionarioId, mes)
  return `/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=${onde ?? 'contrato'}`
}

interface PropsDoCaso extends Pick<AchadoDoCheckup, 'corrigeEm'> {
  caso: string
  fichas: FichasPorNome
  mes: Mes
}

/** "Ana Souza (piso de R$ 1.900,00)": o nome leva aonde se corrige. De dois com o mesmo nome não se sabe qual é. */
function Caso({ caso, corrigeEm, fichas, mes }: PropsDoCaso) {
  // Cuts at the first " (" or ": ", so "Ana Souza: 3 faltas" gives "Ana Souza". Without either
  // separator the whole text is taken as the name. The text of the findings must keep this shape
  // for the link to appear.
  const [nome = caso] = caso.split(/ \(|: /, 1)
  const [ficha, homonimo] = fichas.get(nome) ?? []
  // With no record, or with two, the case stays as plain text: a link could lead to the wrong
  // person.
  if (!ficha || homonimo) return caso
  return (
    <>
      <LinkDeRota to={ondeSeCorrige(corrigeEm, ficha.id, mes)}>{nome}</LinkDeRota>
      {caso.slice(nome.length)}
    </>
  )
}

interface PropsDosCasos extends Pick<PropsDoCaso, 'fichas' | 'mes'> {
  abertos: AbertosNoCheckup
}

interface PropsDoAchado extends PropsDosCasos {
  achado: AchadoDoCheckup
  /** No celular não há coluna para o nível: diz-se uma vez, por cima dos que o têm. */
  abreONivel: boolean
}

/**
 * "Show more" is remembered apart from the fold itself, which uses the bare key; with one key for
 * both, opening the fold would also expand the list.
 */
const todosDe = (chave: string) => `${chave}-todos`

interface PropsDaDobra {
  parte: string
  /**
   * The state to use while there is no recorded choice. It goes along on reading and on writing,
   * so both sides work from the same default.
   */
  deSempre: boolean
  abertos: AbertosNoCheckup
  titulo: string
  classeDoTitulo?: string
  children: ReactNode
}

function Dobra({ parte, deSempre, abertos, titulo, classeDoTitulo, children }: PropsDaDobra) {
  // The remembered state is read only as the starting value; later changes come from the toggle.
  // To apply another default the component must be mounted again, which is what the `key` on the
  // outer fold does.
  const [aberta, setAberta] = useState(abertos.aberto(parte, deSempre))
  function seguir(abre: boolean) {
    // The browser also fires toggle when `open` is set by code, as when a fold is mounted already
    // open. Without this exit that event would be recorded as if the person had chosen it.
    if (abre === aberta) return
    setAberta(abre)
    abertos.mudar(parte, abre, deSempre)
  }
  return (
    <details className="min-w-0" open={aberta} onToggle={({ currentTarget }) => seguir(currentTarget.open)}>
      <summary className={juntarClasses('cursor-pointer', classeDoTitulo)}>{titulo}</summary>
      {children}
    </details>
  )
}

/**
 * A finding with cases becomes a fold, open by default only when it blocks; without cases there is
 * nothing to unfold and the text stands alone.
 */
function Achado({ achado: { nivel, chave, texto, casos, corrigeEm }, abreONivel, abertos, ...resto }: PropsDoAchado) {
  const { rotulo, tom } = NIVEIS[nivel]
  return (
    <li className="flex items-start gap-x-2 gap-y-1 max-sm:flex-col">
      <span className={juntarClasses('shrink-0 sm:w-24', !abreONivel && 'max-sm:hidden')}>
        <Selo tom={tom}>{rotulo}</Selo>
      </span>
      {casos.length ? (
        <Dobra parte={chave} deSempre={nivel === 'impede'} abertos={abertos} titulo={texto}>
          <div className="py-1 pl-4">
            <ListaCurta
              itens={casos}
              comMais={abertos.aberto(todosDe(chave))}
              aoPedirMais={() => abertos.mudar(todosDe(chave), true)}
            >
              {caso => <Caso caso={caso} corrigeEm={corrigeEm} {...resto} />}
            </ListaCurta>
          </div>
        </Dobra>
      ) : (
        <p className="min-w-0">{texto}</p>
      )}
    </li>
  )
}

interface PropsDosAchados extends PropsDosCasos {
  achados: readonly AchadoDoCheckup[]
}

/**
 * The level is announced when it differs from the previous item's, and the first item has no
 * previous one, so it announces too. This needs findings of the same level side by side, as the
 * caller delivers them.
 */
const Achados = ({ achados, ...resto }: PropsDosAchados) =>
  achados.length > 0 && (
    <ul className="space-y-2 in-[details]:pt-2">
      {achados.map((achado, i) => (
        <Achado key={achado.chave} achado={achado} abreONivel={achados[i - 1]?.nivel !== achado.nivel} {...resto} />
      ))}
    </ul>
  )

/** À parte do checkup, que o servidor refaz ao fechar: nem todos os que fecham a folha leem a tabela de rubricas. */
function useRubricasQueMudaram({ pessoas, saidas, fechada, competencia }: Previa): AchadoDoCheckup[] {
  // A closed month yields an empty list, so no company's rubrics are requested. Otherwise both
  // those present and those who left are kept if some entry carries a rubric. The memo preserves
  // the array between renders, and the company ids below depend on it.
  const lancadas = useMemo(
    () => (fechada ? [] : [...pessoas, ...saidas].filter(({ r }) => r.lancamentos.some(({ rubrica }) => rubrica))),
    [pessoas, saidas, fechada],
  )
  const empresaIds = useMemo(() => lancadas.map(({ empresaId }) => empresaId), [lancadas])
  const { daEmpresa } = useRubricasDaPrevia(empresaIds, competencia)
  return achado(
    'ressalva',
    'rubrica-que-mudou',
    lancadosComOutraIncidencia(lancadas, daEmpresa),
    'lançamento com uma rubrica que depois mudou',
    'lançamentos com uma rubrica que depois mudou',
  )
}

export function CheckupDoMes({ previa }: { previa: Previa }) {
  const { checkup, fechada, contexto, competencia } = previa
  const fichas = useMemo(() => agruparPor([...contexto.quadro.values()], ({ nome }) => nome), [contexto])
  const abertos = useAbertosNoCheckup()
  const dosCasos = { fichas, abertos, mes: competencia }
  const { pode } = checkup
  // The added findings are reservations and `pode` was taken from the checkup as it came, so they
  // change the summary and the tone but never block the closing.
  const achados = [...checkup.achados, ...useRubricasQueMudaram(previa)]
  const daquele = (nivel: AchadoDoCheckup['nivel']) => achados.filter(achado => achado.nivel === nivel)
  const [impedem, comRessalva, paraSaber] = [daquele('impede'), daquele('ressalva'), daquele('nota')]
  const outros = [...comRessalva, ...paraSaber]
  // True when nothing blocks. With 2 reservations and 1 note, 3 equals 3 and the fold starts open;
  // one blocking finding makes it 3 against 4 and it starts closed.
  const soOutros = outros.length === achados.length
  // A zero count or a false value is removed before joining, so a level without findings leaves no
  // stray separator.
  const quantosOutros = [
    comRessalva.length && pluralizar(comRessalva.length, 'ressalva', 'ressalvas'),
    paraSaber.length && `${paraSaber.length} para saber`,
  ]
    .filter(Boolean)
    .join(' · ')
  // Notes are not counted here: with no reservations and 2 notes the summary still says 'nada a
  // apontar'.
  const comRessalvas = comRessalva.length ? pluralizar(comRessalva.length, 'ressalva', 'ressalvas') : 'nada a apontar'
  return (
    <SecaoRecolhivel
      titulo="Checkup da folha"
      resumo={
        pode ? (
          comRessalvas
        ) : (
          <>
            <Selo tom="grave">impede</Selo>{' '}
            {/* Escritos todos, empurrariam a lista de pessoas para fora da primeira tela. */}
            {impedem.length > 1 ? `${impedem.length} pontos a resolver.` : impedem[0]?.texto}
          </>
        )
      }
      tom={!fechada && (!pode || comRessalva.length) ? 'atencao' : undefined}
      jaAberta={abertos.aberto('aberto')}
      aoAlternar={abre => abertos.mudar('aberto', abre)}
    >
      {!achados.length && <p className="text-slate-600">Salários, somas, tabelas e ponto conferidos.</p>}
      <Achados achados={impedem} {...dosCasos} />
      {outros.length > 0 && (
        <Dobra
          // Resolvido o último que impede, os outros abrem-se.
          key={String(soOutros)}
          parte="outros"
          deSempre={soOutros}
          abertos={abertos}
          titulo={quantosOutros}
          classeDoTitulo="font-medium"
        >
          <Achados achados={outros} {...dosCasos} />
        </Dobra>
      )}
    </SecaoRecolhivel>
  )
}
