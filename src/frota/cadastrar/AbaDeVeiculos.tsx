/*
 * Shows the vehicles in a table with a search, two filters and a menu of actions on each row. The
 * visible rows are worked out from frota.veiculos at each render, with no second list in state.
 * The windows to register or edit a vehicle and to release or correct its km share the single
 * janela state, so opening one replaces another. acoesDoCarro decides which actions the ator gets,
 * and the handlers in gestos carry them out.
 */
import { Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { deleteItem } from '@/data/gravacao/itens'
import { imagemDoQr } from '@/data/qr/desenhoDoQr'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { DesenhoDoVeiculo } from '../desenho/ilustracao/DesenhoDoVeiculo'
import { useMarcaDaFrota } from '../desenho/ilustracao/useMarcaDaFrota'
import {
  estadoDoVeiculo,
  oQueFaltaNosPrazos,
  situacaoDaMensal,
  vencimentosDoVeiculo,
  vencimentosParaAvisar,
} from '../regras/frota'
import { comMilhares } from '../regras/valores'
import { enderecoDaFicha } from '../relatorios/enderecoDaFicha'
import { type ConfigDaFrota, TIPOS_DE_VEICULO, type Veiculo } from '../tipos'
import { useSaidaDoPapel } from '../useSaidaDoPapel'
import { linkDoCarro, papelDoQrDoCarro } from '../usos/papeisDoCarro'
import type { PropsDaAba } from './FrotaPage'
import { JanelaDoVeiculo } from './JanelaDoVeiculo'
import { JanelaDeCorrigirKm, JanelaDeLiberarKm } from './JanelasDoKm'

/**
 * The keys are also the values of the filter, compared with what situacaoDe returns, so a key
 * can't be renamed here alone.
 */
const ESTADOS = { disponivel: 'Disponível', 'em-uso': 'Em uso', oficina: 'Em manutenção', inativo: 'Fora de uso' }

/**
 * An open repair outranks the rest on an active car: with abertas at 1 and someone driving it, the
 * filter finds it under 'oficina' and not under 'em-uso'. A car that is not active goes straight
 * to estadoDoVeiculo.
 */
const situacaoDe = (veiculo: Veiculo): string =>
  veiculo.situacao === 'ativo' && veiculo.manutencao.abertas > 0 ? 'oficina' : estadoDoVeiculo(veiculo).estado

/**
 * Unlike situacaoDe, which gives one value to filter by, this can show several badges together. A
 * car in use with one open repair gets both 'Com …' and 'Em manutenção'. A free car with two
 * reported defects and no open repair gets 'Defeito avisado' and 'Disponível'.
 */
function Situacao({ veiculo }: { veiculo: Veiculo }) {
  const estado = estadoDoVeiculo(veiculo)
  const { abertas, avisos, motivo } = veiculo.manutencao
  // Out of use ends it here, so neither repairs nor a km release are shown for such a car.
  if (estado.estado === 'inativo') return <Selo>Fora de uso</Selo>
  return (
    <span className="flex flex-wrap gap-1">
      {estado.estado === 'em-uso' && <Selo tom="info">Com {estado.comNome || 'outra pessoa'}</Selo>}
      {abertas > 0 && (
        <Selo tom="grave" title={motivo}>
          Em manutenção
        </Selo>
      )}
      {abertas === 0 && avisos > 0 && (
        <Selo tom="atencao" title={motivo}>
          Defeito avisado
        </Selo>
      )}
      {estado.estado === 'disponivel' && !abertas && <Selo tom="ok">Disponível</Selo>}
      {veiculo.liberacaoKm && <Selo tom="aCaminho">Km liberado</Selo>}
    </span>
  )
}

/**
 * Gives a dash for an inactive car, 'Em dia' when there is nothing to tell, and otherwise the
 * deadlines, the monthly inspection and what is missing, in that order.
 */
function Avisos({ veiculo, config }: { veiculo: Veiculo; config: ConfigDaFrota }) {
  if (veiculo.situacao === 'inativo') return '—'
  // Both today's date and the current km go in, as do the margins from the settings. The one
  // result feeds the badges as well as the list of what is missing.
  const vencimentos = vencimentosDoVeiculo(veiculo.documentacao, veiculo.kmAtual, hoje(), config.vencimentos)
  const prazos = vencimentosParaAvisar(vencimentos)
  const faltam = oQueFaltaNosPrazos(vencimentos)
  const mensal = situacaoDaMensal(veiculo, hoje(), config.mensal)
  // False when the inspection is up to date: React draws nothing for it, and the test below reads
  // it as nothing to tell.
  const daMensal = mensal.estado !== 'em-dia' && (
    <Selo tom={mensal.estado === 'atrasada' ? 'grave' : 'atencao'} title={mensal.texto}>
      {mensal.curto}
    </Selo>
  )
  // All three must be empty. A car with no deadline near but with something missing shows what is
  // missing instead of 'Em dia'.
  if (!prazos.length && !daMensal && !faltam.length) return 'Em dia'
  return (
    <span className="flex flex-wrap gap-1">
      {prazos.map(({ tipo, rotulo, situacao, texto }) => (
        <Selo key={tipo} tom={situacao === 'vencido' ? 'grave' : 'atencao'} title={`${rotulo} ${texto}`}>
          {rotulo} {situacao === 'vencido' ? 'venceu' : 'vence logo'}
        </Selo>
      ))}
      {daMensal}
      {faltam.map(falta => (
        <span key={falta} className="w-full max-w-56 text-xs whitespace-normal text-slate-600">
          {falta}
        </span>
      ))}
    </span>
  )
}

/**
 * The effects come in from outside, so acoesDoCarro deals only with labels and permissions.
 */
interface GestosDoCarro {
  verFicha: (veiculo: Veiculo) => void
  liberarKm: (veiculo: Veiculo) => void
  corrigirKm: (veiculo: Veiculo) => void
  imprimirQr: (veiculo: Veiculo) => void
  apagar: (veiculo: Veiculo) => void
}

/**
 * The record and the QR are offered for any ator. Releasing and correcting the km each have a
 * permission of their own, so a person may have one without the other, and deleting asks for the
 * Admin role.
 */
function acoesDoCarro(veiculo: Veiculo, ator: Ator, gestos: GestosDoCarro): AcaoDoMenu[] {
  const acoes: (AcaoDoMenu | false)[] = [
    { id: 'ficha', rotulo: 'Ver a ficha', aoClicar: () => gestos.verFicha(veiculo) },
    { id: 'qr', rotulo: 'Imprimir o QR do carro', aoClicar: () => gestos.imprimirQr(veiculo) },
    atorPode(ator, 'frotaLiberarKm') && {
      id: 'liberar',
      rotulo: 'Liberar km fora do esperado',
      aoClicar: () => gestos.liberarKm(veiculo),
    },
    atorPode(ator, 'frotaCorrigirKm') && {
      id: 'corrigir',
      rotulo: 'Corrigir o km',
      aoClicar: () => gestos.corrigirKm(veiculo),
    },
    temPapel(ator, 'Admin') && {
      id: 'apagar',
      rotulo: 'Apagar o veículo',
      perigo: true,
      aoClicar: () => gestos.apagar(veiculo),
    },
  ]
  // A refused permission leaves false in its place in the array; these are taken out so that the
  // menu gets only actions.
  return acoes.filter(acao => acao !== false)
}

export function AbaDeVeiculos({ frota }: PropsDaAba) {
  const { ator } = useAuth()
  const [{ busca, situacao, tipo }, filtrar] = useFiltrosDaTela({ busca: '', situacao: '', tipo: '' })
  // Holds the element itself, not a flag, so it keeps the props it was created with until it is
  // replaced. Null means no window.
  const [janela, setJanela] = useState<ReactNode>(null)
  const marcaDosCarros = useMarcaDaFrota()
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  const { imprimir } = useSaidaDoPapel('o QR do carro')
  const { gravar } = useGravacao()
  const navegar = useNavigate()
  const fechar = () => setJanela(null)
  // Null opens the window for a new vehicle. The key makes React mount a new window when the
  // vehicle changes, so nothing typed for one carries over to another.
  const editar = (veiculo: Veiculo | null) =>
    setJanela(<JanelaDoVeiculo key={veiculo?.id} veiculo={veiculo} frota={frota} aoFechar={fechar} />)

  const gestos: GestosDoCarro = {
    verFicha: ({ id }) => navegar(enderecoDaFicha(id)),
    liberarKm: veiculo => setJanela(<JanelaDeLiberarKm veiculo={veiculo} aoFechar={fechar} />),
    corrigirKm: veiculo => setJanela(<JanelaDeCorrigirKm veiculo={veiculo} aoFechar={fechar} />),
    imprimirQr({ id, placa, modelo }) {
      // The same link goes into the QR image and, as text, onto the paper, so the two can't
      // differ.
      const link = linkDoCarro(id)
      void imprimir(() =>
        papelDoQrDoCarro({ qr: imagemDoQr(link), link, placa, modelo, marca, emitidoEm: agoraEmISO() }),
      )
    },
    // Asks first, and a refusal ends it with nothing written. Only the document in 'veiculos' is
    // deleted here. The title and the final message use the model when the car has no plate.
    async apagar({ id, placa, modelo }) {
      const certeza = await pedirConfirmacao({
        titulo: `Apagar o veículo ${placa || modelo}?`,
        tom: 'perigo',
        mensagem:
          'Ele sai do cadastro, e o QR dele deixa de abrir. As vistorias e os abastecimentos continuam no histórico. Para só o tirar de uso, mude a situação dele no cadastro.',
        confirmar: 'Apagar',
      })
      if (!certeza) return
      await gravar(
        async () => {
          await deleteItem('veiculos', id)
          return `Veículo ${placa || modelo} apagado. As vistorias e os abastecimentos dele continuam no histórico.`
        },
        'apagar o veículo',
        id,
      )
    },
  }

  // A vehicle must pass all three tests, and an empty situation or type lets any through. With
  // 'oficina' chosen and no type, cars of every type stay as long as situacaoDe gives 'oficina'
  // and the search matches. The search covers plate, model, brand and the name of the post.
  const visiveis = frota.veiculos.filter(
    veiculo =>
      (!situacao || situacaoDe(veiculo) === situacao) &&
      (!tipo || veiculo.tipo === tipo) &&
      textoCasa(busca, veiculo.placa, veiculo.modelo, veiculo.marca, veiculo.alocacao?.postoNome),
  )
  const colunas: Coluna<Veiculo>[] = [
    {
      key: 'placa',
      header: 'Veículo',
      sortable: true,
      accessor: ({ placa }) => placa,
      render: veiculo => (
        <span className="flex items-center gap-3">
          <DesenhoDoVeiculo veiculo={veiculo} marca={marcaDosCarros} miniatura className="w-16 shrink-0" />
          <span className="min-w-0">
            <ComApoio apoio={[veiculo.modelo]}>{veiculo.placa || 'Sem placa'}</ComApoio>
          </span>
        </span>
      ),
    },
    { key: 'situacao', header: 'Situação', render: veiculo => <Situacao veiculo={veiculo} /> },
    {
      key: 'posto',
      header: 'Onde fica',
      sortable: true,
      cede: { peso: 1, minimoPx: 120 },
      // Undefined for a car with no post, although its cell reads 'Base'.
      accessor: ({ alocacao }) => alocacao?.postoNome,
      render: ({ alocacao }) =>
        alocacao ? <ComApoio apoio={[alocacao.clienteNome]}>{alocacao.postoNome}</ComApoio> : 'Base',
    },
    {
      key: 'km',
      header: 'Km',
      align: 'right',
      sortable: true,
      accessor: ({ kmAtual }) => kmAtual,
      render: ({ kmAtual }) => comMilhares(kmAtual),
    },
    { key: 'avisos', header: 'Prazos', render: veiculo => <Avisos veiculo={veiculo} config={frota.config} /> },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      // No menu without an ator, since the permissions are checked against one.
      render: veiculo =>
        ator && (
          <MenuDeAcoes
            variante="fantasma"
            rotuloAcessivel={`Mais ações do ${veiculo.placa || veiculo.modelo}`}
            rotulo="Mais"
            itens={acoesDoCarro(veiculo, ator, gestos)}
          />
        ),
    },
  ]

  // Clearing the filters resets situation and type and does not touch the search text. The empty
  // message looks at the whole fleet and not at the visible rows: with ten cars and none matching
  // it points to the filters, and with no cars at all it invites the first registration.
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Placa, modelo ou posto…"
          />
        }
        filtros={[
          { rotulo: 'Situação', valor: situacao, aoMudar: valor => filtrar({ situacao: valor }), opcoes: ESTADOS },
          {
            rotulo: 'Tipo',
            valor: tipo,
            aoMudar: valor => filtrar({ tipo: valor }),
            opcoes: TIPOS_DE_VEICULO,
          },
        ]}
        aoLimpar={() => filtrar({ situacao: '', tipo: '' })}
        mostrando={visiveis.length}
        total={frota.veiculos.length}
        nomeDoItem={['veículo', 'veículos']}
        acoes={
          ator &&
          atorPode(ator, 'inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => editar(null)}>
              Novo veículo
            </Botao>
          )
        }
      />
      <DataTable
        noEndereco
        columns={colunas}
        data={visiveis}
        getRowId={({ id }) => id}
        aoAbrir={editar}
        emptyMessage={
          frota.veiculos.length
            ? 'Nenhum veículo com estes filtros.'
            : 'Nenhum veículo ainda. Use "Novo veículo" para cadastrar o primeiro.'
        }
      />
      {janela}
    </>
  )
}
