/*
 * Lists the people of the companies in view with the state of their portal access, and lets those
 * who may edit issue a link or switch access off. Staff records and access records are read
 * separately, joined by person id into rows, then narrowed by the filters on screen. Both actions
 * go through the server function and share one busy marker, which disables the buttons of the row
 * concerned. A new link ends up in a dialog held in state, because its token is not kept anywhere
 * else on the page.
 */
import { Link2, UserX } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { mascaraCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { caminhoDoPortal, enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { ONDE_SE_BATE_O_PONTO } from '../ondeSeBateOPonto'
import { chamarPortalAcao } from './chamarPortalAcao'
import { mensagemDoConvite, SITUACOES_DO_ACESSO, type SituacaoDoAcessoAoPortal, situacaoDoAcesso } from './convite'
import { JanelaDoConvite } from './JanelaDoConvite'
import { apareceNosAcessos, podeTerPortal } from './podeTerPortal'

/**
 * One person joined to their access record. `acesso` is missing for someone who was never invited,
 * and `situacao` is worked out against the current time rather than read straight from the record.
 */
interface Linha {
  pessoa: Funcionario
  acesso?: PessoaDoPortal
  situacao: SituacaoDoAcessoAoPortal
}

/**
 * Empty strings mean no restriction. The same object serves as the starting state and as what the
 * clear button restores.
 */
const SEM_FILTROS = { busca: '', acesso: '', quem: '' }

/**
 * The filter code compares against the key `trabalha` literally, so renaming it here would make
 * that option select the people who left.
 */
const OPCOES_DE_QUEM = { trabalha: 'Quem trabalha aqui', saiu: 'Quem já saiu' }

/**
 * Gives the expiry note under the badge. The state is tested as well as the date, so a revoked or
 * active record that still carries an old expiry shows nothing, and so does an invitation without
 * a date.
 */
const validadeDoConvite = ({ acesso, situacao }: Linha): string =>
  (situacao === 'convidado' || situacao === 'vencido') && acesso?.conviteExpiraEmMs
    ? `${situacao === 'vencido' ? 'venceu em' : 'vale até'} ${diaBr(diaNoFuso(acesso.conviteExpiraEmMs))}`
    : ''

/**
 * Loads, joins and filters the rows, then draws them. An error takes precedence over the loading
 * skeleton, and the table appears once both the staff and the access records have arrived.
 */
export function PortalColaboradorPage() {
  const { orgId, ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const fichas = useFichasDaEquipe()
  const acessos = useCollection('portal_pessoas')
  const empresas = useCollection('empresas')
  const agora = useAgora()
  // False while there is no actor. It decides whether the actions column is added; the rest of the
  // list stays readable without it.
  const podeMudar = !!ator && atorPode(ator, 'editar')
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  // Id of the person whose action is running, or empty when none is.
  const [ocupada, setOcupada] = useState('')
  // Holds the whole dialog element, message included. Setting it to null on closing discards the
  // link along with it.
  const [janela, setJanela] = useState<ReactNode>(null)
  const { gravar } = useGravacao()
  const { gravar: desligar } = useGravacao()

  // Narrowed by company before the join, because the count of people left out at the bottom needs
  // this list before eligibility is applied.
  const daEmpresa = useMemo(
    () => fichas.data.filter(({ empresaId }) => pertenceEmpresa(empresaId)),
    [fichas.data, pertenceEmpresa],
  )
  // `agora` is a dependency because states change with the clock alone: an invitation becomes
  // 'vencido' when its time passes. Someone no longer eligible for the portal then drops out of
  // the list at that moment, without any record having changed.
  const linhas = useMemo(() => {
    // Access records share their id with the staff record, so one map lookup per person is enough.
    const porPessoa = mapaPorId(acessos.data)
    // The walk starts from the people, not from the access records: someone never invited still
    // gets a row with 'sem', and an access record whose person is outside these companies gets
    // none.
    return daEmpresa
      .map((pessoa): Linha => {
        const acesso = porPessoa.get(pessoa.id)
        return { pessoa, acesso, situacao: situacaoDoAcesso(acesso, agora) }
      })
      .filter(({ pessoa, situacao }) => apareceNosAcessos(pessoa, situacao))
      .sort((a, b) => compararTexto(a.pessoa.nome, b.pessoa.nome))
  }, [daEmpresa, acessos.data, agora])
  // An empty filter lets the row through. With `quem` set to 'saiu', the inner comparison gives
  // false, so the row stays when `estaAtiva` is false too; with 'trabalha' both sides must be
  // true.
  const visiveis = linhas.filter(
    ({ pessoa, situacao }) =>
      (!filtros.acesso || situacao === filtros.acesso) &&
      (!filtros.quem || estaAtiva(pessoa) === (filtros.quem === 'trabalha')) &&
      textoCasa(filtros.busca, pessoa.nome, pessoa.matricula, pessoa.cargo, pessoa.cpf),
  )
  // The companies list is left out because it supplies just a name for the message, which reads
  // well without it.
  const erro = fichas.erro ?? acessos.erro

  // Marks the person's row as busy while `fazer` runs, which disables both of its buttons and
  // prevents a second click from sending the same request again.
  async function comEla(pessoa: Funcionario, fazer: () => Promise<unknown>) {
    setOcupada(pessoa.id)
    await fazer()
    setOcupada('')
  }

  // Asks the server for a token first and composes the message from the reply. If the call
  // rejects, the later steps are skipped and no dialog opens.
  const convidar = (pessoa: Funcionario) =>
    comEla(pessoa, () =>
      gravar(async () => {
        const { token } = await chamarPortalAcao({ acao: 'convidar', funcionarioId: pessoa.id })
        const origem = enderecoPublicoDoSistema()
        // Two addresses go in: the one with the token, for creating the password, and the plain
        // one, for signing in afterwards. A company not found leaves the name undefined, and the
        // message drops the parentheses.
        const mensagem = mensagemDoConvite(
          { nome: pessoa.nome, empresa: empresas.data.find(({ id }) => id === pessoa.empresaId)?.nome },
          origem + caminhoDoPortal(orgId, token),
          origem + caminhoDoPortal(orgId),
        )
        setJanela(<JanelaDoConvite pessoa={pessoa} mensagem={mensagem} aoFechar={() => setJanela(null)} />)
        return ''
      }, 'gerar o link'),
    )

  // Asks for confirmation before touching anything, since the person loses access at once and
  // needs a new link to return.
  async function revogar(pessoa: Funcionario) {
    const confirmou = await pedirConfirmacao({
      titulo: `Desligar o acesso de ${pessoa.nome} ao portal?`,
      tom: 'perigo',
      mensagem:
        'A pessoa sai do Portal do Colaborador na hora: os contracheques, o espelho de ponto e as férias deixam de abrir para ela.',
      detalhes: [
        { rotulo: 'Pessoa', valor: pessoa.nome },
        ...(pessoa.cargo ? [{ rotulo: 'Cargo', valor: pessoa.cargo }] : []),
      ],
      aviso: 'Para voltar, só com um link novo gerado pelo DP.',
      confirmar: 'Desligar o acesso',
      cancelar: 'Manter o acesso',
    })
    // Leaves before `comEla`, so a cancelled question never marks the row as busy.
    if (!confirmou) return
    await comEla(pessoa, () =>
      desligar(
        async () => {
          await chamarPortalAcao({ acao: 'revogar', funcionarioId: pessoa.id })
          return 'Acesso desligado.'
        },
        'desligar o acesso',
        pessoa.id,
      ),
    )
  }

  const colunas: Coluna<Linha>[] = [
    {
      key: 'pessoa',
      header: 'Pessoa',
      sortable: true,
      accessor: ({ pessoa }) => pessoa.nome,
      cede: { peso: 2, minimoPx: 200 },
      // `filter(Boolean)` removes a missing job title and the `false` that an active person
      // yields, so no stray separators appear between the remaining parts.
      render: ({ pessoa }) => (
        <ComApoio
          apoio={[[pessoa.cargo, mascaraCpf(pessoa.cpf), !estaAtiva(pessoa) && 'já saiu'].filter(Boolean).join(' · ')]}
        >
          {pessoa.nome}
        </ComApoio>
      ),
    },
    {
      key: 'acesso',
      header: 'Acesso',
      sortable: true,
      // Uses the label on screen rather than the internal key: 'convidado' gives 'Link enviado'.
      accessor: ({ situacao }) => SITUACOES_DO_ACESSO[situacao].rotulo,
      render: linha => (
        <ComApoio apoio={[validadeDoConvite(linha)]}>
          <Selo tom={SITUACOES_DO_ACESSO[linha.situacao].tom}>{SITUACOES_DO_ACESSO[linha.situacao].rotulo}</Selo>
        </ComApoio>
      ),
    },
  ]
  const deQuemMuda: Coluna<Linha>[] = [
    {
      key: 'acoes',
      header: 'Ações',
      align: 'right',
      // The two buttons follow different rules. A link depends on eligibility, switching off
      // depends on the state. Someone who became a contractor but is still 'ativo' gets just the
      // switch-off button, while an eligible person who is 'revogado' gets just 'Novo link'.
      render: ({ pessoa, situacao }) => (
        <span className="flex items-center justify-end gap-1">
          {podeTerPortal(pessoa) && (
            <Botao
              variante="secundario"
              icone={<Link2 aria-hidden size={16} />}
              disabled={ocupada === pessoa.id}
              onClick={() => void convidar(pessoa)}
            >
              {situacao === 'sem' ? 'Gerar link' : 'Novo link'}
            </Botao>
          )}
          {situacao !== 'sem' && situacao !== 'revogado' && (
            <BotaoIcone
              title={`Desligar o acesso de ${pessoa.nome}`}
              disabled={ocupada === pessoa.id}
              onClick={() => void revogar(pessoa)}
            >
              <UserX aria-hidden size={16} />
            </BotaoIcone>
          )}
        </span>
      ),
    },
  ]

  // Counts active people missing from the list. With 40 active in the companies and 37 of them in
  // `linhas`, it gives 3. It uses `linhas` and not `visiveis`, so searching does not change the
  // figure, and people who left count on neither side.
  const foraDaLista = daEmpresa.filter(estaAtiva).length - linhas.filter(({ pessoa }) => estaAtiva(pessoa)).length
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Cada pessoa entra no Portal do Colaborador com o CPF e uma senha que ela mesma cria, pelo link gerado aqui." />
      <p className="text-sm text-slate-600">{ONDE_SE_BATE_O_PONTO}</p>
      {fichas.ehOQuadro && (
        <Aviso>O seu acesso não mostra o CPF das fichas, e é com ele que se entra no portal. Peça a um Admin.</Aviso>
      )}
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os acessos')} />
      ) : fichas.carregando || acessos.carregando ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <>
          <FiltrosDaLista
            busca={
              <CaixaDeBusca
                valor={filtros.busca}
                aoMudar={busca => mudar({ busca })}
                placeholder="Nome, matrícula, cargo ou CPF"
              />
            }
            filtros={[
              {
                rotulo: 'Acesso',
                valor: filtros.acesso,
                opcoes: SITUACOES_DO_ACESSO,
                aoMudar: acesso => mudar({ acesso }),
              },
              { rotulo: 'Quem', valor: filtros.quem, opcoes: OPCOES_DE_QUEM, aoMudar: quem => mudar({ quem }) },
            ]}
            mostrando={visiveis.length}
            total={linhas.length}
            nomeDoItem={['pessoa', 'pessoas']}
            aoLimpar={() => mudar(SEM_FILTROS)}
          />
          <DataTable
            noEndereco
            columns={podeMudar ? [...colunas, ...deQuemMuda] : colunas}
            data={visiveis}
            getRowId={({ pessoa }) => pessoa.id}
            emptyMessage={
              <Vazio
                titulo={linhas.length ? 'Ninguém assim' : 'Ninguém pode ter acesso ainda'}
                dica={
                  linhas.length ? 'Mude a busca ou os filtros.' : 'O CPF de cada pessoa precisa estar na ficha dela.'
                }
              />
            }
          />
          {foraDaLista > 0 && (
            <p className="text-sm text-slate-600">
              Fora desta lista: {quantidadeComNome(foraDaLista, 'pessoa', 'pessoas')}, por não ter um CPF válido na
              ficha ou por trabalhar por diária ou como PJ.
            </p>
          )}
        </>
      )}
      {janela}
    </Pagina>
  )
}
