/*
 * Lists the cost centres as a tree in a table, with the spending of the chosen month and the
 * monthly limit of each. Opening a row shows the detail of that centre; those who may edit also
 * get a column of actions, a button for a new centre and one that creates a suggested structure.
 * The editing and detail windows are driven by two separate states, editado and aberto, and both
 * work on the same list of centres as the table.
 */
import { Archive, ArchiveRestore, Pencil, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { ehPercentual, limiteAtivo } from '../../limites/tipos'
import { useLimites } from '../../limites/useLimites'
import {
  arvoreDosCentros,
  type CentroDeCusto,
  centroAtivo,
  type LinhaDaArvore,
  TIPO_DE_CENTRO_POR_ID,
} from '../centrosDeCusto'
import { normalizarNomeDoCentro } from '../formularioDoCentro'
import { gastoPorCentro } from '../gastoDosCentros'
import { arquivarOuReativar, criarEstruturaSugerida } from '../gravarCentros'
import { DetalheDoCentro } from './DetalheDoCentro'
import { JanelaDoCentro } from './JanelaDoCentro'
import { mesCurto } from './mesCurto'
import type { DadosDoPlano } from './useDadosDoPlano'

/**
 * Takes a row of the tree as its props, so it can serve directly as the render of the name column.
 */
function NomeDoCentro({ centro, nivel, filhos }: LinhaDaArvore) {
  const tipo = TIPO_DE_CENTRO_POR_ID.get(centro.tipo ?? '')?.rotulo
  // The type is left out when it says the same as the name after both are normalised: a centre
  // named like its type shows no type, and with 2 children its support text is just '2 dentro'.
  // The false entries are filtered out before joining.
  const apoio = [
    normalizarNomeDoCentro(tipo) !== normalizarNomeDoCentro(centro.nome) && tipo,
    filhos > 0 && `${filhos} dentro`,
  ]
  return (
    <div className={juntarClasses('min-w-0', nivel === 1 && 'pl-3')}>
      {nivel === 1 && <span aria-hidden>└ </span>}
      <span className={juntarClasses('font-medium', !centroAtivo(centro) && 'line-through')}>{centro.nome}</span>{' '}
      <span className="text-xs font-normal text-slate-600">{apoio.filter(Boolean).join(' · ')}</span>{' '}
      {!centroAtivo(centro) && <Selo semPonto>arquivado</Selo>}
      <p className="truncate text-xs font-normal text-slate-600">{centro.descricao}</p>
    </div>
  )
}

export function AbaDosCentros(dados: DadosDoPlano) {
  const { categorias, centros, despesas, mes, podeEditar } = dados
  const notify = useToast()
  const { limites } = useLimites()
  // Null keeps the window closed. An empty object opens it for a new centre, an object with only
  // paiId for a new one inside that parent, and a full centre for editing.
  const [editado, setEditado] = useState<Partial<CentroDeCusto> | null>(null)
  // Holds the id rather than the row, so the detail window looks the centre up in the current list
  // on each render.
  const [aberto, setAberto] = useState('')
  const [criando, setCriando] = useState(false)
  // The same month as start and end limits the spending to the chosen month.
  const gasto = useMemo(
    () => gastoPorCentro({ categorias, centros, despesas, de: mes, ate: mes }),
    [categorias, centros, despesas, mes],
  )

  // The button is disabled while this waits, so a second click can't start creating the structure
  // again in the meantime.
  async function sugerir() {
    setCriando(true)
    await criarEstruturaSugerida(centros, notify)
    setCriando(false)
  }

  // Only an active centre at the top level offers to create one inside it, since a child is placed
  // under a parent of level 0.
  const acoes = ({ centro, nivel }: LinhaDaArvore) => (
    <div className="flex justify-end">
      {nivel === 0 && centroAtivo(centro) && (
        <BotaoIcone title="Criar um centro dentro deste" onClick={() => setEditado({ paiId: centro.id })}>
          <Plus aria-hidden size={16} />
        </BotaoIcone>
      )}
      <BotaoIcone title="Editar" onClick={() => setEditado(centro)}>
        <Pencil aria-hidden size={16} />
      </BotaoIcone>
      <BotaoIcone
        title={centroAtivo(centro) ? 'Arquivar (sai do seletor; o histórico fica)' : 'Reativar'}
        onClick={() => arquivarOuReativar(centro, centros, notify)}
      >
        {centroAtivo(centro) ? <Archive aria-hidden size={16} /> : <ArchiveRestore aria-hidden size={16} />}
      </BotaoIcone>
    </div>
  )

  // Keeps the active limits in money aimed at this centre; percentage limits have no fixed amount
  // to show. A limit with no category covers the centre as a whole and wins over the others: with
  // 50000 cents for one category and 200000 for none, the cell shows 200000. If all have a
  // category, the first found is used. No limit, or one of zero, gives a dash.
  function limiteMensal({ centro }: LinhaDaArvore) {
    const dele = limites.filter(
      um => um.escopo === 'setor' && um.alvoId === centro.id && limiteAtivo(um) && !ehPercentual(um),
    )
    const teto = (dele.find(({ categoriaId }) => !categoriaId) ?? dele[0])?.valorCentavos
    return teto ? formatarCentavos(teto) : '—'
  }

  const colunas: Coluna<LinhaDaArvore>[] = [
    { key: 'nome', header: 'Centro de custo', cede: { peso: 1, minimoPx: 200 }, render: NomeDoCentro },
    { key: 'codigo', header: 'Código', render: ({ centro }) => centro.codigo || '—' },
    { key: 'responsavel', header: 'Responsável', render: ({ centro }) => centro.responsavelNome || '—' },
    {
      key: 'gasto',
      header: `Gasto em ${mesCurto(mes)}`,
      align: 'right',
      // A centre missing from the map and one with a total of zero both show a dash.
      render: ({ centro: { id } }) => (gasto.get(id) ? formatarCentavos(gasto.get(id)!) : '—'),
    },
    { key: 'limite', header: 'Limite mensal', align: 'right', render: limiteMensal },
  ]

  // The actions column is added only for those who may edit, so others get the same table without
  // it. Archived centres stay in the table, with their own row class, and can still be opened.
  return (
    <>
      {podeEditar && (
        <div className="flex flex-wrap justify-end gap-2">
          <Botao variante="secundario" disabled={criando} onClick={sugerir}>
            Criar a estrutura sugerida
          </Botao>
          <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEditado({})}>
            Novo centro
          </Botao>
        </div>
      )}
      <DataTable
        noEndereco
        columns={podeEditar ? [...colunas, { key: 'acoes', header: 'Ações', align: 'right', render: acoes }] : colunas}
        data={arvoreDosCentros(centros)}
        getRowId={({ centro }) => centro.id}
        pageSize={100}
        aoAbrir={({ centro }) => setAberto(centro.id)}
        classeDaLinha={({ centro }) => !centroAtivo(centro) && 'apagado'}
        emptyMessage="Nenhum centro de custo ainda. A estrutura sugerida é um bom começo."
      />
      {editado && <JanelaDoCentro centro={editado} centros={centros} aoFechar={() => setEditado(null)} />}
      {aberto && <DetalheDoCentro id={aberto} dados={dados} aoFechar={() => setAberto('')} />}
    </>
  )
}
