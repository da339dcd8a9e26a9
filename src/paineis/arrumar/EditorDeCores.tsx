/*
 * Lets the user pick the panel's colours and see them on a small sample. It holds no state: the
 * colours come in as props and each change hands a whole new object to aoMudar, so fields and
 * sample only move once the parent passes that object back. An empty colour means "use the
 * default", and both the fields and the sample then read it from the same table.
 */
import { Link } from 'react-router'
import { corClara, normalizarCor } from '@/data/ui/cor'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CORES_DOS_GRAFICOS } from '@/data/ui/graficos/estiloDoGrafico'
import { Botao } from '@/data/ui/pagina/Botao'
import { CampoDeCor } from '@/shell/identidade/CampoDeCor'
import { fundoPadraoDaTv } from '../quadro/cores/temaDaTv'
import type { CoresDoPainel } from '../quadro/tipos'

/**
 * The keys give the fields, their order on screen and the Cor type at once. `satisfies` refuses a
 * key that CoresDoPainel lacks but keeps the exact keys, so a colour added here also gets a field
 * and enters the reset.
 */
const CORES = {
  fundoTv: { rotulo: 'Fundo da televisão', padrao: fundoPadraoDaTv },
  marca: { rotulo: 'Marca', padrao: '#4f46e5' },
  bom: { rotulo: 'Bom', padrao: CORES_DOS_GRAFICOS.bom },
  atencao: { rotulo: 'Atenção', padrao: CORES_DOS_GRAFICOS.atencao },
  ruim: { rotulo: 'Ruim', padrao: CORES_DOS_GRAFICOS.ruim },
} as const satisfies Partial<Record<keyof CoresDoPainel, { rotulo: string; padrao: string }>>
type Cor = keyof typeof CORES
const chaves = Object.keys(CORES) as Cor[]

/** Treze por cento da própria cor. */
const ATRAS = '22'

const AMOSTRAS = [
  ['bom', '92% presentes'],
  ['atencao', '2 atrasados'],
  ['ruim', '3 faltando'],
] as const

/**
 * Picking a television background also turns temaTv to 'livre'. For the other colours the spread
 * of `false` adds nothing and the theme stays as it was.
 */
const mudarCor = (cores: CoresDoPainel, cor: Cor, valor: string): CoresDoPainel => ({
  ...cores,
  [cor]: valor,
  ...(cor === 'fundoTv' && { temaTv: 'livre' }),
})

/**
 * Stores '' instead of the default values, so the colours go on following the table. A temaTv of
 * 'livre' goes back to 'escuro'; another theme is kept.
 */
const coresNoPadrao = (cores: CoresDoPainel): CoresDoPainel => ({
  ...cores,
  ...Object.fromEntries(chaves.map(cor => [cor, ''])),
  ...(cores.temaTv === 'livre' && { temaTv: 'escuro' }),
})

function Previa({ cores }: { cores: CoresDoPainel }) {
  // The sample glues two opacity digits to this result, so it has to be six-digit hex: #112233
  // becomes #11223322.
  const corDe = (cor: Cor) => normalizarCor(cores[cor]) ?? CORES[cor].padrao
  const fundo = corDe('fundoTv')
  return (
    <div className="rounded-lg p-4 text-sm" style={{ backgroundColor: fundo }}>
      <p className="font-semibold" style={{ color: corDe('marca') }}>
        Sua empresa
      </p>
      <p className="my-2 flex flex-wrap gap-2">
        {AMOSTRAS.map(([cor, texto]) => (
          <span
            key={cor}
            className="rounded-full px-2.5 py-0.5 font-medium"
            style={{ color: corDe(cor), backgroundColor: corDe(cor) + ATRAS }}
          >
            {texto}
          </span>
        ))}
      </p>
      <p style={{ color: corClara(fundo) ? '#0f172a' : '#94a3b8' }}>Base · 5 de 7 bateram ponto</p>
    </div>
  )
}

interface Props {
  cores: CoresDoPainel
  aoMudar: (cores: CoresDoPainel) => void
}

export const EditorDeCores = ({ cores, aoMudar }: Props) => (
  <div className="flex flex-col gap-3">
    <div>
      <h3 className="text-sm font-semibold text-slate-900">Cores do painel e da televisão</h3>
      <p className="text-sm text-slate-600">
        O tom muda; o significado não: bom, atenção e ruim continuam querendo dizer a mesma coisa nos gráficos.
      </p>
    </div>
    {chaves.map(cor => (
      <CampoForm key={cor} label={CORES[cor].rotulo} hint={cores[cor] ? undefined : 'no padrão'}>
        <CampoDeCor
          rotulo={CORES[cor].rotulo}
          valor={cores[cor] || CORES[cor].padrao}
          aoMudar={valor => aoMudar(mudarCor(cores, cor, valor))}
        />
      </CampoForm>
    ))}
    <Previa cores={cores} />
    <Botao variante="secundario" onClick={() => aoMudar(coresNoPadrao(cores))}>
      Voltar as cores ao padrão
    </Botao>
    <p className="flex flex-wrap gap-x-4 gap-y-1 text-sm font-medium text-marca-700">
      <Link to="/app/layout-tv" className="hover:underline">
        Montar o layout da TV
      </Link>
      <Link to="/tv" className="hover:underline">
        Ver o modo televisão
      </Link>
    </p>
  </div>
)
