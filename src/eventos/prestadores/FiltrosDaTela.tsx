/*
 * Draws the filter bar for the list of providers. Fixed filters come from a table, and further
 * ones are built from the registration fields set up for the environment: a range for numbers, a
 * choice for the rest. The filter values live in the parent; each control sends up only the part
 * that changed, and the component derives from them how many filters are in use.
 */
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista, ListaDoFiltro } from '@/data/ui/listas/filtros'
import type { CampoDeCadastro } from '../tipos'
import { contarFiltros, type FiltrosDosPrestadores, SEM_RESPOSTA } from './filtrosDosPrestadores'

/**
 * Shared by the CNV and recycling filters, each of which adds its own "sem" option with different
 * wording.
 */
const VALIDADES = [
  { id: 'vencida', nome: 'Vencida' },
  { id: 'vencendo', nome: 'Vence em 30 dias' },
  { id: 'em-dia', nome: 'Em dia' },
]

/**
 * `as const` keeps each `filtro` as a literal, which is what lets it index `filtros` with type
 * checking. A plain string would not compile there.
 */
const FIXOS = [
  {
    rotulo: 'Situação',
    filtro: 'status',
    opcoes: [
      { id: 'Ativo', nome: 'Ativos' },
      { id: 'Inativo', nome: 'Inativos' },
      { id: 'Bloqueado', nome: 'Bloqueados' },
    ],
  },
  { rotulo: 'CNV', filtro: 'cnv', opcoes: [...VALIDADES, { id: 'sem', nome: 'Sem CNV cadastrada' }] },
  { rotulo: 'Reciclagem', filtro: 'reciclagem', opcoes: [...VALIDADES, { id: 'sem', nome: 'Não cadastrada' }] },
  {
    rotulo: 'Rosto',
    filtro: 'rosto',
    opcoes: [
      { id: 'com', nome: 'Com rosto' },
      { id: 'sem', nome: 'Sem rosto' },
    ],
  },
  {
    rotulo: 'PIX',
    filtro: 'pix',
    opcoes: [
      { id: 'com', nome: 'Com PIX' },
      { id: 'sem', nome: 'Sem PIX' },
    ],
  },
  {
    rotulo: 'Origem',
    filtro: 'origem',
    opcoes: [
      { id: 'link', nome: 'Veio pelo link' },
      { id: 'interno', nome: 'Cadastrado pela equipe' },
      { id: 'provisorio', nome: 'Provisório da porta' },
    ],
  },
  {
    rotulo: 'Autoriza troca',
    filtro: 'autorizador',
    opcoes: [
      { id: 'sim', nome: 'Pode autorizar' },
      { id: 'nao', nome: 'Não autoriza' },
    ],
  },
] as const

const SIM_OU_NAO = [
  { id: 'sim', nome: 'Sim' },
  { id: 'nao', nome: 'Não' },
]

interface Props {
  filtros: FiltrosDosPrestadores
  /**
   * `extras` and `faixas` travel as whole objects, so every change copies the current entries
   * first. Sending just the new one would drop the other answers being filtered.
   */
  aoMudar: (mudanca: Partial<FiltrosDosPrestadores>) => void
  aoLimpar: () => void
  campos: readonly CampoDeCadastro[]
  mostrando: number
  total: number
}

export function BarraDeFiltrosDosPrestadores({ filtros, aoMudar, aoLimpar, campos, mostrando, total }: Props) {
  const { busca = '', extras = {}, faixas = {} } = filtros
  const quantos = contarFiltros(filtros)
  const doAmbiente = campos.map(({ id, rotulo, tipo, opcoes = [] }) => {
    // Yes/no fields use the fixed pair, and other types use their own options. Each list also ends
    // with a choice for those who did not answer.
    if (tipo !== 'numero')
      return (
        <ListaDoFiltro
          key={id}
          rotulo={rotulo}
          valor={extras[id] ?? ''}
          ordenar={false}
          todos="todos"
          opcoes={[...(tipo === 'simnao' ? SIM_OU_NAO : opcoes), { id: SEM_RESPOSTA, nome: '— não respondeu —' }]}
          aoMudar={escolha => aoMudar({ extras: { ...extras, [id]: escolha } })}
        />
      )
    // Both ends are kept as typed text, not numbers, so a half-written value survives in the box.
    // Typing 10 in "de" for a field with "até" 20 sends min 10 and keeps max 20.
    const faixa = faixas[id] ?? {}
    const ponta = (qual: 'min' | 'max', placeholder: string) => (
      <CampoTexto
        inputMode="decimal"
        aria-label={`${rotulo}, ${placeholder}`}
        placeholder={placeholder}
        value={faixa[qual] ?? ''}
        aoMudar={texto => aoMudar({ faixas: { ...faixas, [id]: { ...faixa, [qual]: texto } } })}
      />
    )
    return (
      <CampoDeFiltro key={id} nome={rotulo}>
        <span className="flex gap-2">
          {ponta('min', 'de')}
          {ponta('max', 'até')}
        </span>
      </CampoDeFiltro>
    )
  })
  // Counts again with the environment's filters emptied and takes the difference: 5 in use, 3
  // without them, so 2 belong to the extra section, which is then marked as in use.
  const extrasEmUso = quantos - contarFiltros({ ...filtros, extras: {}, faixas: {} })
  return (
    <FiltrosDaLista
      busca={
        <CaixaDeBusca valor={busca} aoMudar={texto => aoMudar({ busca: texto })} placeholder="Buscar nome ou CPF…" />
      }
      filtros={FIXOS.map(({ rotulo, filtro, opcoes }) => ({
        rotulo,
        valor: filtros[filtro] ?? '',
        // The computed key turns one table row into a change of that filter alone. `funcao` has no
        // control in this bar, so it is reported separately through `extraAtivo`.
        aoMudar: (valor: string) => aoMudar({ [filtro]: valor }),
        opcoes,
        todos: 'todos',
        ordenar: false,
      }))}
      mais={doAmbiente.length ? doAmbiente : undefined}
      maisEmUso={extrasEmUso > 0}
      extraAtivo={!!filtros.funcao}
      mostrando={mostrando}
      total={total}
      nomeDoItem={['prestador', 'prestadores']}
      rotuloDeLimpar={`limpar os ${quantos} filtro(s)`}
      aoLimpar={aoLimpar}
    />
  )
}
