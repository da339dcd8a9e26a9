/*
 * Imports categories from a spreadsheet in two steps: the file is read and turned into proposals,
 * then a window lets the user untick rows and correct their groups before anything is written. The
 * lidas state carries the process: null before a file is chosen, 'lendo' during the reading, and
 * the result once it is done. Nothing is saved until the button in the review window is pressed.
 */
import { FileUp } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { type CategoriasLidas, lerCategoriasDaPlanilha } from '../importarCategorias'
import type { CategoriaFinanceira } from '../planoDeContas'
import { SeletorDeGrupo } from './SeletorDeGrupo'
import { useGravarPlano } from './useGravarPlano'

type Lidas = CategoriasLidas & { arquivo: string }

/**
 * Has the same fields as a successful reading, so the review window can show it with no special
 * case. With no proposals its button stays disabled and only the notice appears.
 */
const ILEGIVEL = {
  propostas: [],
  colunas: [],
  avisos: ['Não consegui ler o arquivo. Ele precisa ser .xlsx, .xls ou .csv.'],
}

function Revisao({ arquivo, propostas, colunas, avisos, aoFechar }: Lidas & { aoFechar: () => void }) {
  const { gravar, salvando } = useGravarPlano()
  // Every proposal starts ticked. The list is copied into state once, on mounting; choosing
  // another file passes through 'lendo', which unmounts the window, so the next list starts from
  // the new proposals.
  const [linhas, setLinhas] = useState(() => propostas.map(uma => ({ ...uma, entra: true })))
  // Replaces one row in a copy of the list, as with does not change the original array. For i = 1
  // and { entra: false }, row 1 keeps its name and group, and the other rows stay the same
  // objects.
  const mudar = (i: number, mudanca: Partial<(typeof linhas)[number]>) =>
    setLinhas(linhas.with(i, { ...linhas[i]!, ...mudanca }))
  const escolhidas = linhas.filter(({ entra }) => entra)
  // The chosen rows go to gravar in one call, and the window closes only if it gives a truthy
  // result. Otherwise it stays open with the user's ticks and groups intact.
  return (
    <Janela
      open
      size="lg"
      title="Importar categorias"
      subtitulo={colunas.length ? `${arquivo} · colunas lidas: ${colunas.join(', ')}` : arquivo}
      aoFechar={aoFechar}
      footer={
        <Botao
          disabled={salvando || !escolhidas.length}
          onClick={async () => (await gravar(...escolhidas)) && aoFechar()}
        >
          Criar {pluralizar(escolhidas.length, 'categoria', 'categorias')}
        </Botao>
      }
    >
      <div className="flex flex-col gap-2">
        {avisos.map(aviso => (
          <Aviso key={aviso}>{aviso}</Aviso>
        ))}
        {linhas.map(({ id, nome, subgrupo, grupo, entra }, i) => (
          <div key={id} className="grid items-center gap-x-4 sm:grid-cols-[1fr_14rem]">
            <LinhaDeMarcar checked={entra} detalhe={subgrupo} aoMudar={() => mudar(i, { entra: !entra })}>
              {nome}
            </LinhaDeMarcar>
            <SeletorDeGrupo aria-label={`Grupo de ${nome}`} value={grupo} aoMudar={grupo => mudar(i, { grupo })} />
          </div>
        ))}
      </div>
    </Janela>
  )
}

export function ImportarCategorias({ plano }: { plano: readonly CategoriaFinanceira[] }) {
  const seletor = useRef<HTMLInputElement>(null)
  const [lidas, setLidas] = useState<Lidas | 'lendo' | null>(null)

  // The second function given to then turns a failed reading of the file into ILEGIVEL. The
  // current plan goes to lerCategoriasDaPlanilha together with the rows, and the file name is
  // added for the window's subtitle.
  async function ler(arquivo: File) {
    setLidas('lendo')
    const lido = await lerPlanilha(arquivo).then(
      ({ linhas }) => lerCategoriasDaPlanilha(linhas, plano),
      () => ILEGIVEL,
    )
    setLidas({ ...lido, arquivo: arquivo.name })
  }

  return (
    <>
      <SeletorDeArquivo
        ref={seletor}
        accept=".xlsx,.xls,.csv"
        aria-label="Planilha de categorias"
        aoEscolher={([um]) => ler(um)}
      />
      <Botao
        variante="secundario"
        icone={<FileUp aria-hidden size={16} />}
        disabled={lidas === 'lendo'}
        onClick={() => seletor.current?.click()}
      >
        {lidas === 'lendo' ? 'Lendo…' : 'Importar categorias'}
      </Botao>
      {lidas && lidas !== 'lendo' && <Revisao {...lidas} aoFechar={() => setLidas(null)} />}
    </>
  )
}
