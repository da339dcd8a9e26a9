/*
 * Lists the faturas still waiting for a nota, says what each one lacks and issues the marked ones
 * in a batch. Each fatura becomes a row holding its context, its problems and whether it is ready;
 * the ready rows that are also marked form the batch. Issuing runs through the batch one by one
 * and collects refusals by fatura id. Those refusals then feed the "O que falta" column and stay
 * marked, so the user can correct and try again.
 */
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { mensagemDoNfse } from '../fiscal/mensagemDoNfse'
import type { Fatura } from '../tipos'
import { abrirPreviaDaNota } from './abrirPreviaDaNota'
import { contextoDaNota, type ListasDaNota } from './contextoDaNota'
import { ListaDeProblemasDaNota } from './ListaDeProblemasDaNota'
import { montarRascunhoDaNota } from './montarRascunhoDaNota'
import { emitirNotaDaFatura } from './nfse'
import { bloqueia, bloqueio } from './problemas'

interface Props {
  faturas: readonly Fatura[]
  desde: Dia
  listas: ListasDaNota
  aoAbrir: (faturaId: string) => void
}

/**
 * Builds all that the table and the batch need to know about a fatura, using the same context and
 * draft functions as the single-nota screen.
 */
function linhaDe(fatura: Fatura, listas: ListasDaNota) {
  const contexto = contextoDaNota(fatura, listas)
  const { rascunho, problemas } = montarRascunhoDaNota(contexto)
  // Without a draft, real and pronta are both false. Problems that do not block leave the row
  // ready, so a row can be marked and still list warnings.
  return {
    ...contexto,
    problemas,
    real: rascunho?.ambiente === 'producao',
    pronta: !!rascunho && !problemas.some(bloqueia),
  }
}

type Linha = ReturnType<typeof linhaDe>

/**
 * Receives the count of production notas alone: with 5 marked and 2 of them real, the question
 * speaks of 2.
 */
const confirmarReais = (quantas: number) =>
  pedirConfirmacao({
    titulo: `Emitir ${quantidadeComNome(quantas, 'nota fiscal REAL', 'notas fiscais REAIS')}?`,
    tom: 'perigo',
    mensagem: 'Estas empresas emitem em produção: a nota vale como documento fiscal.',
    confirmar: 'Emitir',
  })

export function FaturasSemNota({ faturas, desde, listas, aoAbrir }: Props) {
  const [marcadas, notificar, { ator }] = [useMarcados(), useToast(), useAuth()]
  // Doubles as the lock: any text here disables the checkboxes and the batch buttons, and the
  // empty string frees them.
  const [andamento, setAndamento] = useState('')
  const [falhas, setFalhas] = useState<Readonly<Record<string, string>>>({})
  // A draft is built for every fatura, so the rows are kept until the faturas or the lists change;
  // marking a checkbox does not rebuild them.
  const linhas = useMemo(() => faturas.map(fatura => linhaDe(fatura, listas)), [faturas, listas])
  const prontas = linhas.filter(({ pronta }) => pronta)
  // Starting from prontas means that a mark left on a fatura that is no longer ready is ignored
  // rather than issued.
  const escolhidas = prontas.filter(({ fatura }) => marcadas.ids.has(fatura.id))

  // Declining the confirmation leaves before anything is sent, with the marks and the earlier
  // refusals untouched.
  async function emitir() {
    const reais = escolhidas.filter(({ real }) => real).length
    if (reais && !(await confirmarReais(reais))) return
    const recusas: Record<string, string> = {}
    // Each request is awaited before the next. The catch sits on the single call, so one refusal
    // is noted under its fatura id and the loop carries on with the others.
    for (const [i, { fatura }] of escolhidas.entries()) {
      setAndamento(`Emitindo as notas… ${i + 1} de ${escolhidas.length}`)
      await emitirNotaDaFatura(fatura.id).catch(erro => Object.assign(recusas, { [fatura.id]: mensagemDoNfse(erro) }))
    }
    const naoSairam = Object.keys(recusas)
    setAndamento('')
    // Replaces the refusals of the previous round instead of adding to them, so a fatura that went
    // through this time loses its old message.
    setFalhas(recusas)
    // Only the refused ones remain marked. With 5 chosen and 2 refused, the toast says 3 sent and
    // 2 not, and those 2 are ready to be sent again.
    marcadas.definir(naoSairam)
    const enviadas = quantidadeComNome(escolhidas.length - naoSairam.length, 'nota enviada', 'notas enviadas')
    if (naoSairam.length) notificar(`${enviadas}; ${naoSairam.length} não: o motivo está na lista.`, 'error')
    else notificar(`${enviadas}. A resposta de cada uma aparece em Notas.`)
  }

  function verAPrevia(fatura: Fatura) {
    const falha = abrirPreviaDaNota(fatura, listas)
    if (falha) notificar(falha, 'error')
  }

  // A refusal from the last round comes first, as a blocking problem. It affects this column only:
  // pronta does not look at falhas, so the row can still be marked.
  function oQueFalta({ fatura: { id }, problemas }: Linha) {
    const todos = falhas[id] ? [bloqueio(falhas[id], ''), ...problemas] : problemas
    return todos.length ? <ListaDeProblemasDaNota problemas={todos} compacta /> : <Selo tom="ok">Pronta</Selo>
  }

  const colunas: Coluna<Linha>[] = [
    {
      key: 'fatura',
      header: 'Fatura',
      sortable: true,
      // Sorting goes by client name, while the cell also shows the fatura number, the month and
      // the empresa.
      accessor: ({ cliente }) => cliente?.nome,
      render: ({ fatura, cliente, empresa, pronta }) => (
        <label className="flex items-start gap-3 sm:min-w-72">
          <input
            type="checkbox"
            className="mt-0.5 size-4 shrink-0"
            disabled={!pronta || !!andamento}
            checked={pronta && marcadas.ids.has(fatura.id)}
            onChange={({ target }) => marcadas.marca(fatura.id).aoMudar(target.checked)}
          />
          <span className="font-semibold whitespace-normal">
            <ComApoio apoio={[`Fatura ${fatura.numero || fatura.id} · ${mesBr(fatura.competencia)}`, empresa?.nome]}>
              {cliente?.nome ?? '—'}
            </ComApoio>
          </span>
        </label>
      ),
    },
    {
      key: 'valor',
      header: 'Valor',
      align: 'right',
      sortable: true,
      // The accessor gives the plain amount, so sorting compares numbers and not formatted text.
      accessor: ({ fatura }) => brutoDaFatura(fatura),
      render: ({ fatura }) => formatarCentavos(brutoDaFatura(fatura)),
    },
    { key: 'falta', header: 'O que falta', render: oQueFalta },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      render: ({ fatura }) => (
        <Botao variante="secundario" onClick={() => verAPrevia(fatura)}>
          Prévia
        </Botao>
      ),
    },
  ]

  // The status line shows progress while a batch runs and the starting date of the list otherwise.
  // The batch buttons need the 'inserir' permission and at least one ready row.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <p className="grow text-sm text-slate-600" role="status">
          {andamento || `Faturas emitidas desde ${diaBr(desde)}.`}
        </p>
        {ator && atorPode(ator, 'inserir') && prontas.length > 0 && (
          <>
            <Botao
              variante="secundario"
              disabled={!!andamento}
              onClick={() => marcadas.definir(prontas.map(({ fatura }) => fatura.id))}
            >
              Marcar as prontas ({prontas.length})
            </Botao>
            <Botao disabled={!escolhidas.length || !!andamento} onClick={emitir}>
              Emitir as marcadas ({escolhidas.length})
            </Botao>
          </>
        )}
      </div>
      <DataTable
        noEndereco
        columns={colunas}
        data={linhas}
        getRowId={({ fatura }) => fatura.id}
        aoAbrir={({ fatura }) => aoAbrir(fatura.id)}
        emptyMessage="Nenhuma fatura emitida espera nota."
      />
    </>
  )
}
