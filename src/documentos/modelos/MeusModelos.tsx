/*
 * Lists the company's models with search, filters and sorting, and starts what can be done with
 * each one, from opening to archiving. Filters go through filtrarModelos to the table, and the
 * rights of the signed-in person decide which actions a row offers. Writes run inside gravar and
 * leave the modelos prop untouched, so rows change when the parent passes a new list. Opening is
 * handed to the parent, while the two document windows share one local state.
 */
import { Archive, Copy, Eye, Files, FileText, Pencil, RotateCcw } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { dataHoraBr } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mudaOModelo, usaOModelo } from './direitos'
import { DocumentosEmitidos } from './emitir/DocumentosEmitidos'
import { EmissaoDoDocumento } from './emitir/EmissaoDoDocumento'
import { type AutorDoModelo, gravarModeloDeDocumento } from './guardar/gravarModeloDeDocumento'
import { ALVOS, type ModeloGuardado, SITUACOES_DO_MODELO, TIPOS_DE_DOCUMENTO } from './modelo'
import { SeloDoModelo } from './SeloDoModelo'

interface Props {
  modelos: readonly ModeloGuardado[]
  empresas: readonly Empresa[]
  autor: AutorDoModelo
  abrir: (id: string) => void
}

/**
 * Serves as the starting filters, as the type filtrarModelos accepts and as what aoLimpar writes
 * back, so a new filter has to be added here first.
 */
const SEM_FILTROS = { busca: '', tipo: '', setor: '', situacao: '' }

/** Os arquivados só aparecem a quem os pede. */
const filtrarModelos = (modelos: readonly ModeloGuardado[], { busca, tipo, setor, situacao }: typeof SEM_FILTROS) =>
  buscarEOrdenar(
    filtrarPorValores(modelos, [
      { valor: tipo, de: modelo => modelo.tipo },
      { valor: setor, de: modelo => modelo.setor },
      { valor: situacao, de: modelo => modelo.situacao },
    ]).filter(modelo => situacao || modelo.situacao !== 'arquivado'),
    busca,
    ({ nome }) => nome,
    { extraDe: ({ descricao, tipo: qual }) => `${descricao} ${TIPOS_DE_DOCUMENTO[qual]}` },
  )

export function MeusModelos({ modelos, empresas, autor, abrir }: Props) {
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  // One state for both windows, so they cannot be open together. It keeps the model object as it
  // was when clicked; a later update of the list does not replace it.
  const [janela, setJanela] = useState<{ qual: 'emitir' | 'emitidos'; modelo: ModeloGuardado } | null>(null)
  const { gravar } = useGravacao()
  const { ator } = useAuth()
  const usa = (modelo: ModeloGuardado) => !!ator && usaOModelo(ator, modelo)
  const visiveis = useMemo(() => filtrarModelos(modelos, filtros), [modelos, filtros])

  // Saves with id null and version 0, the same pair the page hands the editor for a model not yet
  // stored. The spread leaves the original's id and versao inside copia, so these separate
  // arguments are what tell the copy from its source.
  const duplicar = (modelo: ModeloGuardado) =>
    gravar(
      async () => {
        // The copy starts as a draft even when its source is published, so its row offers no issue
        // button yet. "Termo" becomes "Termo (cópia)".
        const copia = { ...modelo, nome: `${modelo.nome} (cópia)`, situacao: 'rascunho' as const }
        await gravarModeloDeDocumento({
          id: null,
          modelo: copia,
          versaoAnterior: 0,
          nota: `Copiado de "${modelo.nome}"`,
          autor,
        })
        return 'Modelo duplicado, em rascunho.'
      },
      'duplicar o modelo',
      `duplicar:${modelo.id}`,
    )
  // Archiving and restoring are saves of the whole model with another situacao. A restored model
  // returns as a draft whatever it was before, so it must be published again before it can be
  // issued from this table.
  const mudarSituacao = (modelo: ModeloGuardado, situacao: 'arquivado' | 'rascunho', nota: string) =>
    gravar(
      async () => {
        const { id, versao } = modelo
        // The version read from this row goes along as versaoAnterior, so the save states which
        // version the change started from.
        await gravarModeloDeDocumento({ id, modelo: { ...modelo, situacao }, versaoAnterior: versao, nota, autor })
        return situacao === 'arquivado' ? 'Modelo arquivado.' : 'Modelo de volta, em rascunho.'
      },
      'mudar a situação do modelo',
      `${situacao}:${modelo.id}`,
    )

  // Refused actions come out as false and the final filter removes them. That test is strict, so
  // each condition must be a real boolean: null or undefined would stay in the list as an item.
  // Restore and archive depend on opposite values of arquivado, so at most one of them appears.
  const acoes = (modelo: ModeloGuardado) => {
    const muda = !!ator && mudaOModelo(ator, modelo)
    const arquivado = modelo.situacao === 'arquivado'
    return [
      {
        id: 'abrir',
        rotulo: muda ? 'Editar' : 'Ver o papel',
        icone: muda ? <Pencil aria-hidden /> : <Eye aria-hidden />,
        // One call serves both labels: the page makes the same mudaOModelo check and shows either
        // the editor or just the paper.
        aoClicar: () => abrir(modelo.id),
      },
      {
        id: 'emitidos',
        rotulo: 'Documentos emitidos',
        icone: <Files aria-hidden />,
        aoClicar: () => setJanela({ qual: 'emitidos', modelo }),
      },
      usa(modelo) && {
        id: 'duplicar',
        rotulo: 'Duplicar',
        icone: <Copy aria-hidden />,
        aoClicar: () => void duplicar(modelo),
      },
      muda &&
        arquivado && {
          id: 'restaurar',
          rotulo: 'Restaurar',
          icone: <RotateCcw aria-hidden />,
          aoClicar: () => void mudarSituacao(modelo, 'rascunho', 'Restaurado'),
        },
      muda &&
        !arquivado && {
          id: 'arquivar',
          rotulo: 'Arquivar',
          icone: <Archive aria-hidden />,
          perigo: true,
          aoClicar: () => void mudarSituacao(modelo, 'arquivado', 'Arquivado'),
        },
    ].filter(acao => acao !== false)
  }

  const colunas: Coluna<ModeloGuardado>[] = [
    {
      key: 'nome',
      header: 'Modelo',
      sortable: true,
      accessor: ({ nome }) => nome,
      cede: { peso: 3, minimoPx: 200 },
      render: ({ nome, descricao }) => <ComApoio apoio={[descricao]}>{nome}</ComApoio>,
    },
    {
      key: 'tipo',
      header: 'Tipo',
      sortable: true,
      // Sorts by the label on screen, not by the stored key, as the situation column also does.
      accessor: ({ tipo }) => TIPOS_DE_DOCUMENTO[tipo],
      cede: { peso: 1, minimoPx: 110 },
      render: ({ tipo, setor }) => <ComApoio apoio={[setor]}>{TIPOS_DE_DOCUMENTO[tipo]}</ComApoio>,
    },
    {
      key: 'alvo',
      header: 'Sobre quem é',
      ocultarNoCartao: true,
      render: ({ alvo }) => (alvo === 'nenhum' ? '—' : ALVOS[alvo].rotulo),
    },
    {
      key: 'situacao',
      header: 'Situação',
      sortable: true,
      accessor: ({ situacao }) => SITUACOES_DO_MODELO[situacao],
      render: ({ situacao }) => <SeloDoModelo situacao={situacao} />,
    },
    {
      key: 'atualizado',
      header: 'Última mudança',
      sortable: true,
      ocultarNoCartao: true,
      // The stored timestamp is the sort value; the formatted text is left to render.
      accessor: ({ atualizadoEmISO }) => atualizadoEmISO,
      render: ({ atualizadoEmISO, atualizadoPor }) => (
        <ComApoio apoio={[atualizadoPor]}>{dataHoraBr(atualizadoEmISO)}</ComApoio>
      ),
    },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      // Issuing needs a published model as well as the right to use it. That right alone is enough
      // to duplicate, even a draft or an archived model.
      render: modelo => (
        <span className="flex items-center justify-end gap-2">
          {modelo.situacao === 'publicado' && usa(modelo) && (
            <Botao
              variante="secundario"
              aria-label={`Emitir ${modelo.nome}`}
              onClick={() => setJanela({ qual: 'emitir', modelo })}
            >
              Emitir
            </Botao>
          )}
          <MenuDeAcoes
            variante="fantasma"
            rotulo="Mais"
            rotuloAcessivel={`Mais ações de ${modelo.nome}`}
            itens={acoes(modelo)}
          />
        </span>
      ),
    },
  ]

  return (
    <div className="flex flex-col gap-3">
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={filtros.busca} aoMudar={busca => mudar({ busca })} placeholder="Buscar modelo" />}
        filtros={[
          { rotulo: 'Tipo', valor: filtros.tipo, opcoes: TIPOS_DE_DOCUMENTO, aoMudar: tipo => mudar({ tipo }) },
          {
            rotulo: 'Setor',
            valor: filtros.setor,
            opcoes: opcoesDosValores(modelos, ({ setor }) => setor),
            // Options come from the full list, so using the other filters does not shrink the
            // choice of sectors.
            aoMudar: setor => mudar({ setor }),
          },
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            opcoes: SITUACOES_DO_MODELO,
            todos: 'Em uso',
            ordenar: false,
            // With no situation chosen, filtrarModelos still hides the archived models, so the
            // count shown can be below the total before any filter is set. Picking "arquivado"
            // brings them up.
            aoMudar: situacao => mudar({ situacao }),
          },
        ]}
        mostrando={visiveis.length}
        total={modelos.length}
        nomeDoItem={['modelo', 'modelos']}
        aoLimpar={() => mudar(SEM_FILTROS)}
      />
      <DataTable
        columns={colunas}
        data={visiveis}
        getRowId={({ id }) => id}
        aoAbrir={({ id }) => abrir(id)}
        emptyMessage={
          modelos.length ? (
            'Nenhum modelo com estes filtros.'
          ) : (
            <Vazio
              icone={<FileText />}
              titulo="Nenhum modelo ainda."
              dica="Copie um dos modelos prontos e ajuste o texto, ou comece um do zero."
            />
          )
        }
        noEndereco
      />
      {janela?.qual === 'emitir' && (
        <EmissaoDoDocumento modelo={janela.modelo} emissor={autor} aoFechar={() => setJanela(null)} />
      )}
      {janela?.qual === 'emitidos' && (
        <DocumentosEmitidos modelo={janela.modelo} empresas={empresas} aoFechar={() => setJanela(null)} />
      )}
    </div>
  )
}
