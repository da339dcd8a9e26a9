/*
 * Shows the instruments as a table sorted by name, or a hint when there are none, and opens two
 * dialogs over it. Clicking a row opens the form, and a button in the validity column opens the
 * raise preview. The columns are built from the screen's cadastros, so status and version in force
 * are judged on its hoje.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Vazio } from '@/data/ui/pagina/Vazio'
import {
  type Instrumento,
  ROTULOS_DA_SITUACAO_DO_INSTRUMENTO,
  type SituacaoDoInstrumento,
  situacaoDoInstrumento,
  versaoVigente,
} from '../../instrumentos'
import { indiceDoRegistro } from '../../regua/registro'
import { type Cadastros, nomeDaEmpresa } from '../cadastros'
import { CnpjDoSindicato, TextoCorrido } from '../pecas'
import { versaoDoReajuste } from '../reajuste/linhasDoReajuste'
import { PreviaDoReajuste } from '../reajuste/PreviaDoReajuste'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { ROTULOS_DOS_TIPOS } from './edicao'
import { FormularioDoInstrumento } from './FormularioDoInstrumento'

const TONS: Record<SituacaoDoInstrumento, Tom> = {
  vigente: 'ok',
  'vence-logo': 'atencao',
  vencida: 'grave',
  rascunho: 'info',
  'sem-versao': 'neutro',
  apagada: 'neutro',
}

/**
 * Agreements list their companies in empresaIds, the other types in anexos.
 */
function empresasDe({ tipo, empresaIds = [], anexos = [] }: Instrumento, { empresas }: Cadastros) {
  const ids = tipo === 'ACT' ? empresaIds : anexos.map(({ empresaId }) => empresaId)
  // Companies the user knows go first, because only the first name is visible. With ids [x, e1]
  // and only e1 known, the cell shows e1's name and +1 instead of 'Outra empresa'. toSorted
  // copies, so the instrument's own list keeps its order.
  const suas = new Set(empresas.map(({ id }) => id))
  const nomes = ids.toSorted((a, b) => Number(suas.has(b)) - Number(suas.has(a))).map(id => nomeDaEmpresa(empresas, id))
  if (!nomes.length) return <Selo tom="atencao">Nenhuma</Selo>
  return (
    <span className="whitespace-normal" title={nomes.join('\n')}>
      {nomes[0]} {nomes.length > 1 && <Selo semPonto>+{nomes.length - 1}</Selo>}
    </span>
  )
}

const colunas = (cadastros: Cadastros, aoPrever: (id: string) => void): Coluna<Instrumento>[] => [
  {
    key: 'nome',
    header: 'Convenção',
    sortable: true,
    // Sorting uses the plain name, since render returns markup.
    accessor: ({ nome }) => nome,
    render: ({ nome, tipo, categoria }) => (
      <ComApoio apoio={[`${ROTULOS_DOS_TIPOS[tipo]} · ${categoria}`]}>
        <TextoCorrido>{nome}</TextoCorrido>
      </ComApoio>
    ),
  },
  {
    key: 'sindicato',
    header: 'Sindicato',
    render: ({ sindicatoLaboralId }) => {
      // The union may be absent from the registry; the cell then shows a dash.
      const sindicato = indiceDoRegistro(cadastros.regua).sindicato(sindicatoLaboralId)
      return (
        <ComApoio apoio={[<CnpjDoSindicato key="cnpj" cnpj={sindicato?.cnpj} />]}>
          <TextoCorrido>{sindicato?.nome ?? '—'}</TextoCorrido>
        </ComApoio>
      )
    },
  },
  { key: 'empresas', header: 'Empresas', render: instrumento => empresasDe(instrumento, cadastros) },
  {
    key: 'vigencia',
    header: 'Vigência',
    render: instrumento => {
      const versao = versaoVigente(instrumento, cadastros.hoje)
      // Offered only when the instrument is not erased and versaoDoReajuste finds a version for
      // today, which need not be the one in force shown beside it.
      const previa = !instrumento.apagada && versaoDoReajuste(instrumento, cadastros.hoje) && (
        <button
          type="button"
          className="py-0.5 font-medium whitespace-nowrap text-marca-700 hover:underline"
          onClick={() => aoPrever(instrumento.id)}
        >
          Prévia do reajuste
        </button>
      )
      return (
        <ComApoio apoio={[versao && `até ${diaBr(versao.vigenteAte)}`, previa]}>
          {versao ? diaBr(versao.vigenteDe) : '—'}
        </ComApoio>
      )
    },
  },
  {
    key: 'situacao',
    header: 'Situação',
    render: instrumento => {
      const situacao = situacaoDoInstrumento(instrumento, cadastros.hoje)
      return <Selo tom={TONS[situacao]}>{ROTULOS_DA_SITUACAO_DO_INSTRUMENTO[situacao]}</Selo>
    },
  },
]

export function AbaDeInstrumentos({ tela }: { tela: TelaDosSindicatos }) {
  const { instrumentos } = tela.regua
  // Holds the record itself, so the form keeps the state it was opened with even if the list
  // reloads meanwhile.
  const [aberto, setAberto] = useState<Instrumento | null>(null)
  // Holds just the id. The instrument is looked up on each render, so the preview follows fresh
  // data and disappears if the instrument leaves the list.
  const [idDaPrevia, setIdDaPrevia] = useState<string | null>(null)
  const naPrevia = instrumentos.find(({ id }) => id === idDaPrevia)
  return (
    <>
      {instrumentos.length ? (
        <DataTable
          noEndereco="convencoes"
          columns={colunas(tela, setIdDaPrevia)}
          data={instrumentos.toSorted((a, b) => compararTexto(a.nome, b.nome))}
          getRowId={({ id }) => id}
          aoAbrir={setAberto}
        />
      ) : (
        <Vazio
          titulo="Nenhuma convenção cadastrada"
          dica="Importe da biblioteca, monte a partir dos cadastros ou cadastre uma nova."
        />
      )}
      {aberto && <FormularioDoInstrumento tela={tela} guardado={aberto} aoFechar={() => setAberto(null)} />}
      {naPrevia && <PreviaDoReajuste tela={tela} instrumento={naPrevia} aoFechar={() => setIdDaPrevia(null)} />}
    </>
  )
}
