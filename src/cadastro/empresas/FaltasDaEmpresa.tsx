/*
 * Shows which uses a company is already fit for and, below, the list of what is missing. Both
 * parts come from the same gaps, worked out by the caller. Each gap becomes an item grouped by who
 * can solve it, with a button that leads to the field in this window or to another screen. Someone
 * without access to eSocial sees neither that use nor the gaps that point to its section.
 */
import { juntarClasses } from '@/data/texto/basico'
import { corDoPonto, corDoTexto, type Tom } from '@/data/ui/avisos/Selo'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { type Pendencia, Pendencias } from '@/data/ui/pessoas/Pendencias'
import { useNavegar } from '@/shell/inicio/navegar'
import { irParaSecao } from './irParaSecao'
import {
  type FaltaDaEmpresa,
  type SituacaoDoUso,
  situacaoDoUso,
  TODOS_OS_USOS,
  USOS_DA_EMPRESA,
  type UsoDaEmpresa,
} from './prontidao'

/**
 * The Record type demands an entry for each situation, so a new one does not compile until it has
 * a tone and a label.
 */
const SITUACOES: Record<SituacaoDoUso, { tom: Tom; rotulo: string }> = {
  pronto: { tom: 'ok', rotulo: 'Pronta' },
  ressalva: { tom: 'atencao', rotulo: 'Serve, com ressalva' },
  falta: { tom: 'grave', rotulo: 'Falta dado' },
}

interface PropsDosUsos {
  usos: readonly UsoDaEmpresa[]
  faltas: readonly FaltaDaEmpresa[]
}

const UsosDaEmpresa = ({ usos, faltas }: PropsDosUsos) => (
  <div>
    <h5 className="mb-2 text-sm font-medium text-slate-900">Para que a empresa já serve</h5>
    <ul className="grid gap-x-6 gap-y-1.5 text-sm sm:grid-cols-2">
      {usos.map(uso => {
        // The situation is worked out again for each use from the whole list of gaps, so nothing
        // here has to be kept in step.
        const { tom, rotulo } = SITUACOES[situacaoDoUso(uso, faltas)]
        return (
          <li key={uso} className="flex items-baseline gap-2">
            <span aria-hidden className={juntarClasses('size-2 shrink-0 rounded-full', corDoPonto[tom])} />
            <span className="min-w-0 flex-1 text-slate-800">{USOS_DA_EMPRESA[uso]}</span>
            <span className={corDoTexto[tom]}>{rotulo}</span>
          </li>
        )
      })}
    </ul>
  </div>
)

/**
 * These texts are both the headings and the keys of the groups: the items and the order given to
 * Pendencias must use the same constants.
 */
const COM_VOCE = 'Com você'
const COM_O_CONTADOR = 'Peça ao contador'

interface PropsDasFaltas {
  faltas: readonly FaltaDaEmpresa[]
  comEsocial?: boolean
}

export function FaltasDaEmpresa({ faltas, comEsocial = true }: PropsDasFaltas) {
  const navegar = useNavegar()
  const usos = comEsocial ? TODOS_OS_USOS : TODOS_OS_USOS.filter(uso => uso !== 'esocial')
  // Gaps solved on another screen stay in any case. Among those solved in this window, only the
  // ones pointing to the 'esocial' section leave.
  const daqui = comEsocial ? faltas : faltas.filter(({ onde }) => onde.tipo === 'rota' || onde.id !== 'esocial')

  // A section is reached by scrolling within the open window, a route by leaving for another
  // screen.
  const abrir = ({ onde }: FaltaDaEmpresa) =>
    onde.tipo === 'secao' ? irParaSecao(onde.id, onde.campo) : void navegar(onde.rota)

  const itens = daqui.map((falta): Pendencia => {
    const { chave, quem, gravidade, titulo, detalhe, acao, onde } = falta
    const paraTodos = falta.usos.length === TODOS_OS_USOS.length
    return {
      chave,
      gravidade,
      titulo,
      detalhe,
      grupo: quem === 'contador' ? COM_O_CONTADOR : COM_VOCE,
      sobre: paraTodos ? 'todos os usos' : falta.usos.map(uso => USOS_DA_EMPRESA[uso]).join(', '),
      acao: {
        rotulo: onde.tipo === 'rota' ? 'Abrir na nota fiscal' : quem === 'contador' ? 'Ver o campo' : acao,
        // Hands over the whole gap, since its destination and not its label decides where the
        // click leads.
        aoClicar: () => abrir(falta),
      },
    }
  })

  return (
    <SecaoDoFormulario id="falta" titulo="O que falta">
      <UsosDaEmpresa usos={usos} faltas={faltas} />
      <Pendencias
        itens={itens}
        ordemDosGrupos={[COM_VOCE, COM_O_CONTADOR]}
        oQueImpede="algum uso"
        vazio={<p className="text-sm text-slate-600">Nada falta: a empresa está pronta para todos os usos.</p>}
      />
    </SecaoDoFormulario>
  )
}
