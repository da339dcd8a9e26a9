/*
 * Lists the latest saved versions of one paper, newest first, and lets the person load an older
 * one into the editor. The query brings the records, a filter drops those whose mode is not
 * recognised, and the first one left is marked as in force. Going back only passes a working copy
 * to the parent; it writes nothing.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { normalizarLayout } from '@/data/papel/desenho'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ehModo, NOMES_DOS_MODOS } from './copiaDeTrabalho'
import { nomeDoModelo } from './modelosDeLayout'
import type { CopiaDeTrabalho, VersaoDoLayout } from './tipos'

/** Cada uma traz as imagens do desenho: mais do que isto demoraria a chegar. */
const QUANTAS = 20

/**
 * Describes a version by its mode and, for a drawing of its own, by the model it started from. In
 * the other modes, or when the layout cannot be normalised or names no model, the suffix is left
 * out.
 */
function comoFicou({ modo, layout }: VersaoDoLayout): string {
  const modelo = modo === 'proprio' && normalizarLayout(layout)?.modelo
  return `${NOMES_DOS_MODOS[modo]}${modelo ? ` · a partir do modelo ${nomeDoModelo(modelo)}` : ''}`
}

interface Props {
  papel: string
  aoVoltar: (copia: CopiaDeTrabalho) => void
}

export function VersoesDoLayout({ papel, aoVoltar }: Props) {
  // The order matters as much as the limit: descending by em makes the cut keep the newest twenty,
  // and lets the table treat the first row as the current version.
  const { data, carregando, erro } = useCollection(
    'layouts_documentos_historico',
    onde('relatorio', '==', papel),
    ordenarPor('em', 'desc'),
    limitar(QUANTAS),
  )
  const colunas: Coluna<VersaoDoLayout>[] = [
    { key: 'data', header: 'Data', render: ({ em }) => diaBr(em) },
    { key: 'hora', header: 'Hora', render: ({ em }) => horaDoInstante(em) },
    {
      key: 'quem',
      header: 'Quem salvou',
      // The dash covers an empty name as well as a missing one, which is why this is || and not
      // ??.
      render: ({ porNome, porEmail }) => <ComApoio apoio={[porEmail]}>{porNome || '—'}</ComApoio>,
    },
    { key: 'como', header: 'Como ficou', cede: { peso: 1, minimoPx: 160 }, render: comoFicou },
    {
      key: 'acao',
      header: '',
      // Reads versoes, declared further down. That works because render runs when the table draws
      // its rows, after the constant has its value; calling it while colunas is being built would
      // throw.
      render: versao =>
        versao.id === versoes[0]?.id ? (
          <Selo tom="ok">em vigor</Selo>
        ) : (
          <Botao
            variante="escritorio"
            onClick={() => aoVoltar({ modo: versao.modo, layout: normalizarLayout(versao.layout) })}
          >
            Voltar a esta
          </Botao>
        ),
    },
  ]
  // comoFicou looks the mode up in NOMES_DOS_MODOS, so an unknown one would print "undefined". The
  // filter runs after the limit, so fewer than twenty rows may appear. It also runs before the
  // checks below, so data has to be an array even while loading.
  const versoes = data.filter(({ modo }) => ehModo(modo))
  // Tested before carregando, so a failed read shows its message and not the placeholder.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as versões')} />
  if (carregando) return <Esqueleto linhas={3} altura="h-12" />
  return (
    <div className="flex flex-col gap-2">
      <DataTable
        columns={colunas}
        data={versoes}
        getRowId={({ id }) => id}
        emptyMessage={'Nenhuma versão salva ainda. Cada "Salvar" guarda uma cópia aqui, com quem salvou e quando.'}
      />
      {versoes.length > 0 && (
        <p className="text-sm text-slate-600">
          “Voltar a esta” carrega a versão no editor — ela só passa a valer quando você salvar.
        </p>
      )}
    </div>
  )
}
