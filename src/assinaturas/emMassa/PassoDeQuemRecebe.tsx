/*
 * Lets the user say who receives a batch of documents: employees filtered from the records, one
 * contact group, or the rows of a spreadsheet. The chosen source decides which panel is drawn. The
 * panels hold no state of their own: they read the current values from the shared lote object and
 * send each change back through lote.mudar, which takes just the parts that changed. The people
 * chosen, the counts and the parsed rows also arrive ready in lote. Under the source panel come a
 * company choice, when the case calls for one, and the roles of the batch.
 */
import { useMemo } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { avisoDeFreelancersOcultos } from '@/cadastro/vinculo'
import { quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { BotaoRemover, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useEmpresa } from '@/sessao/empresa'
import { membrosDoGrupo } from '../contatos/contato'
import { EmpresaDoDocumento } from '../pecas/EmpresaDoDocumento'
import { FILTROS_PADRAO_DO_LOTE, type FiltroDoLote } from './escolherFichas'
import { PapeisDoLote } from './PapeisDoLote'
import { PlanilhaDeDestinatarios } from './PlanilhaDeDestinatarios'
import type { Lote } from './useLote'

/**
 * The valor strings are compared literally in PassoDeQuemRecebe to pick the panel, so renaming one
 * here means renaming it there too. With as const they keep their literal types instead of
 * widening to string.
 */
const FONTES = [
  { valor: 'colaboradores', titulo: 'Colaboradores', ajuda: 'Do cadastro, por empresa, posto, cargo ou situação.' },
  { valor: 'grupo', titulo: 'Um grupo da agenda', ajuda: 'Síndicos, fornecedores, testemunhas…' },
  { valor: 'planilha', titulo: 'Uma planilha', ajuda: 'CSV com nome e contato, e o que mudar de pessoa para pessoa.' },
] as const

/**
 * The keys are the values written to filtro.situacao and the texts are just labels, so a label can
 * be reworded freely but a key cannot.
 */
const SITUACOES = { trabalhando: 'Trabalhando', ferias: 'De férias', afastado: 'Afastado' }

/**
 * The group list gets a search box above this length: 8 groups show none, 9 do.
 */
const PARA_BUSCAR = 8

/**
 * Filtering and removing are separate: the filters live in lote.filtro, while people taken out by
 * hand are ids in the lote.tirados Set. Putting people back replaces that Set with an empty one
 * and leaves the filters as they are.
 */
function Colaboradores({ lote }: { lote: Lote }) {
  const { base, filtro, selecao, escolhidos, tirados } = lote
  const { empresaId, clienteId, postoId, cargo, situacao } = filtro
  const { pertenceEmpresa } = useEmpresa()
  // This narrows the companies offered in the filter, not the fichas themselves.
  const empresas = base.empresas.filter(({ id }) => pertenceEmpresa(id))
  // Merges over the current filter because lote.mudar receives the whole filtro object: filtrar({
  // cargo: 'Porteiro' }) keeps the company, client, post and situation already chosen. Passing
  // just the change would drop them.
  const filtrar = (mudanca: Partial<FiltroDoLote>) => lote.mudar({ filtro: { ...filtro, ...mudanca } })
  // The options come from base.fichas, not from the filtered people, so picking one cargo does not
  // remove the others from the list. They are recomputed when the fichas array itself is replaced.
  const cargos = useMemo(() => opcoesDosValores(base.fichas, ficha => ficha.cargo), [base.fichas])
  const colunas: Coluna<Funcionario>[] = [
    { key: 'nome', header: 'Colaborador', accessor: ({ nome }) => nome },
    { key: 'cargo', header: 'Cargo', accessor: ficha => ficha.cargo },
    {
      key: 'tirar',
      header: '',
      align: 'right',
      // The click copies tirados before adding the id, so the Set held in lote is not changed in
      // place and mudar gets a new reference. Set.add returns the Set, which is why the expression
      // can be passed on directly.
      render: ({ id, nome }) => (
        <BotaoRemover
          rotulo="Tirar"
          aria-label={`Tirar ${nome}`}
          onClick={() => lote.mudar({ tirados: new Set(tirados).add(id) })}
        />
      ),
    },
  ]
  // This return has to stay below useEmpresa and useMemo, since React needs the same hooks to run
  // in the same order on every render. The value of semAcesso is itself text and opens the notice.
  if (base.semAcesso)
    return <Aviso>{`${base.semAcesso} Para enviar a colaboradores em massa é preciso ler as fichas.`}</Aviso>
  return (
    <div className="flex flex-col gap-3">
      <FiltrosDaLista
        filtros={[
          { rotulo: 'Empresa', valor: empresaId, opcoes: empresas, aoMudar: id => filtrar({ empresaId: id }) },
          { rotulo: 'Cliente', valor: clienteId, opcoes: base.clientes, aoMudar: id => filtrar({ clienteId: id }) },
          {
            rotulo: 'Posto',
            valor: postoId,
            opcoes: base.postos.filter(posto => !clienteId || posto.clienteId === clienteId),
            aoMudar: id => filtrar({ postoId: id }),
          },
          { rotulo: 'Cargo', valor: cargo, opcoes: cargos, aoMudar: novo => filtrar({ cargo: novo }) },
          {
            rotulo: 'Situação',
            valor: situacao,
            opcoes: SITUACOES,
            ordenar: false,
            // The cast has no effect at run time; it holds as long as the keys of SITUACOES are
            // valid values of the filter.
            aoMudar: nova => filtrar({ situacao: nova as FiltroDoLote['situacao'] }),
          },
        ]}
        aoLimpar={() => filtrar(FILTROS_PADRAO_DO_LOTE)}
      />
      <div className="flex flex-wrap items-center gap-x-3 text-sm text-slate-600">
        <span role="status">{`${quantidadeComNome(escolhidos.length, 'colaborador recebe', 'colaboradores recebem')}.`}</span>
        {selecao.desligadosFora > 0 && (
          <span>{`${quantidadeComNome(selecao.desligadosFora, 'desligado fica', 'desligados ficam')} de fora.`}</span>
        )}
        {tirados.size > 0 && (
          <Botao variante="escritorio" onClick={() => lote.mudar({ tirados: new Set() })}>
            {`Pôr de volta ${quantidadeComNome(tirados.size, 'pessoa tirada', 'pessoas tiradas')}`}
          </Botao>
        )}
      </div>
      {selecao.freelancersFora > 0 && (
        <NotaDoFormulario>{avisoDeFreelancersOcultos(selecao.freelancersFora)}</NotaDoFormulario>
      )}
      <details className="text-sm">
        <summary className="alvo-baixo cursor-pointer font-medium text-marca-700">
          Ver quem recebe, ou tirar alguém
        </summary>
        <DataTable
          columns={colunas}
          data={escolhidos}
          pageSize={10}
          getRowId={({ id }) => id}
          emptyMessage="Ninguém com esses filtros."
        />
      </details>
    </div>
  )
}

function Grupo({ lote }: { lote: Lote }) {
  const { grupos, contatos, grupoId } = lote
  // Without groups there would be nothing to select, so a link to where they are created takes the
  // place of the field.
  if (!grupos.length)
    return (
      <Aviso gravidade="info">
        Nenhum grupo criado. Crie em{' '}
        <LinkDeRota to="/app/assinaturas-contatos?aba=grupos">Assinaturas → Contatos</LinkDeRota>.
      </Aviso>
    )
  // Each option shows its member count beside the name, such as "Síndicos (4)", counted from the
  // contacts on each render; the id is what gets stored.
  return (
    <CampoForm label="Grupo" className="max-w-md">
      <SelecaoComBusca
        ordenar
        buscar={grupos.length > PARA_BUSCAR}
        vazio="— escolha o grupo —"
        value={grupoId}
        opcoes={grupos.map(({ id, nome }) => ({ id, nome: `${nome} (${membrosDoGrupo(contatos, id).length})` }))}
        aoEscolher={id => lote.mudar({ grupoId: id })}
      />
    </CampoForm>
  )
}

export function PassoDeQuemRecebe({ lote }: { lote: Lote }) {
  const { fonte, base, empresaId, planilha, daPlanilha, livresDoTexto, modelo } = lote
  // True for a group or a spreadsheet. The company is then asked for only if the model is a text
  // one and more than one company is active; with a single active company there is no choice to
  // make.
  const deFora = fonte !== 'colaboradores'
  return (
    <>
      <CartoesDeOpcao
        rotulo="De onde vêm as pessoas"
        valor={fonte}
        opcoes={FONTES}
        aoMudar={nova => lote.mudar({ fonte: nova })}
      />
      {fonte === 'colaboradores' && <Colaboradores lote={lote} />}
      {fonte === 'grupo' && <Grupo lote={lote} />}
      {fonte === 'planilha' && (
        <PlanilhaDeDestinatarios
          texto={planilha}
          aoMudar={texto => lote.mudar({ planilha: texto })}
          problemas={daPlanilha.problemas}
          linhas={daPlanilha.linhas.length}
          livres={livresDoTexto}
        />
      )}
      {deFora && modelo?.tipo === 'texto' && base.empresasAtivas.length > 1 && (
        <EmpresaDoDocumento
          empresas={base.empresasAtivas}
          escolhida={empresaId}
          aoEscolher={id => lote.mudar({ empresaId: id })}
        />
      )}
      <PapeisDoLote lote={lote} />
    </>
  )
}
