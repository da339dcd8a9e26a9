/*
 * Shows the log of what happened to the statements, newest first, in a table that grows on
 * request. The query limit is held in quantas, and raising it asks for the collection again with a
 * larger limit. Rows that fail the company test are removed after the reading, so the limit counts
 * what was read, not what is shown.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type AcaoDoExtrato, type AtividadeDoExtrato, ROTULOS_DAS_ATIVIDADES } from './atividades'
import { agenciaEConta } from './contaDoExtrato'

const POR_VEZ = 200
/**
 * Partial on purpose of the type: an action left out of the map gets an undefined tone.
 */
const TONS: Partial<Record<AcaoDoExtrato, Tom>> = { falhou: 'grave', importou: 'ok', repetido: 'atencao' }

const COLUNAS: Coluna<AtividadeDoExtrato>[] = [
  {
    key: 'quando',
    header: 'Quando',
    render: ({ quando }) => <ComApoio apoio={[horaDoInstante(quando)]}>{diaBr(quando)}</ComApoio>,
  },
  {
    key: 'quem',
    header: 'Quem',
    render: ({ porNome, porEmail }) => <ComApoio apoio={[porEmail || '—']}>{porNome || '—'}</ComApoio>,
  },
  {
    key: 'acao',
    header: 'Ação',
    // An action without a label shows its raw code instead of an empty badge.
    render: ({ acao }) => <Selo tom={TONS[acao]}>{ROTULOS_DAS_ATIVIDADES[acao] ?? acao}</Selo>,
  },
  {
    key: 'conta',
    header: 'Conta',
    cede: { peso: 2, minimoPx: 180 },
    render: ({ contaApelido, bancoNome, agencia, contaNumero }) => (
      <ComApoio apoio={[bancoNome || '—', agenciaEConta(agencia, contaNumero)]}>{contaApelido}</ComApoio>
    ),
  },
  {
    key: 'arquivo',
    header: 'Arquivo',
    cede: { peso: 1, minimoPx: 120 },
    render: ({ nomeArquivo }) => <span title={nomeArquivo ?? undefined}>{nomeArquivo || '—'}</span>,
  },
  {
    key: 'detalhe',
    header: 'Detalhe',
    render: ({ detalhe }) => <span className="block min-w-48 whitespace-normal">{detalhe || '—'}</span>,
  },
]

export function RegistroDeAtividades() {
  const { pertenceEmpresa } = useEmpresa()
  // Grows by 200 at a time. The button compares the unfiltered data.length with this limit: 200
  // read and 50 kept by the company filter still offer more, while 310 read against a limit of 400
  // means the end was reached. With exactly 200 in the log, one extra click is needed before the
  // button goes away.
  const [quantas, setQuantas] = useState(POR_VEZ)
  const { data, carregando, erro } = useCollection<AtividadeDoExtrato>(
    'extratos_atividades',
    ordenarPor('quando', 'desc'),
    limitar(quantas),
  )
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o registro de atividades')} />
  if (carregando) return <Esqueleto linhas={4} altura="h-12" />
  return (
    <>
      <DataTable
        columns={COLUNAS}
        data={data.filter(({ empresaId }) => pertenceEmpresa(empresaId))}
        getRowId={({ id }) => id}
        emptyMessage="Nada aconteceu com os extratos ainda."
      />
      {data.length === quantas && (
        <Botao variante="secundario" className="self-center" onClick={() => setQuantas(quantas + POR_VEZ)}>
          Buscar as mais antigas
        </Botao>
      )}
    </>
  )
}
