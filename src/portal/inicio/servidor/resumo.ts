/*
 * Builds the data for the portal's first screen from one person's records. `parteDoResumo` starts
 * the reads together, with most of them wrapped so that a failure becomes null, then derives the
 * next payment, next shift, to-dos, counts and menu from the results. Null and empty must stay
 * apart all the way: null means it could not be read, empty means there is nothing. The requests
 * are read once and shared by the steps that depend on them.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Ferias } from '@/afastamentos/tipos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import {
  dataDaSaida,
  estaAtivaEm,
  SITUACAO_AFASTADO,
  SITUACAO_FERIAS,
  situacaoNaData,
} from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import type { EscalaZerada, Posto } from '@/escalas/tipos'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import { lerContagens } from '@/folha/calculo/servidor/lerContagens'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { senhaNovaNoInicio } from '../../acessos/senhaDoPortal'
import { caminhoDoAcesso } from '../../acessos/servidor/acessoDaPessoa'
import { valesDaFicha } from '../../beneficios/servidor/beneficios'
import { validadesDaPessoa } from '../../dados/servidor/meusDados'
import { lerPapeisDoCadastro, lerParaAssinar, lerPublicados } from '../../documentos/servidor/documentos'
import { lerDiasDaEscala } from '../../escala/servidor/escala'
import { lerMateriais } from '../../materiais/servidor/materiais'
import { lerPosto } from '../../meu/servidor/lerPosto'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { normalizarConfigDosPedidos } from '../../pedidos/configuracao'
import { nomeDoTipo } from '../../pedidos/especies'
import { ESTADOS_NO_PORTAL } from '../../pedidos/fila'
import { pedidosDaPessoa } from '../../pedidos/servidor/pedidosDaPessoa'
import { CONFIG_PORTAL_PEDIDOS, type PedidoDoPortal } from '../../pedidos/tipos'
import { lerDiasParaOlhar } from '../../ponto/servidor/ponto'
import { type ItemParaFazer, pendenciasDaPessoa } from '../pendencias'
import { type PagamentoNoPortal, proximoPagamento } from '../proximoPagamento'

export interface PessoaNoPortal {
  nome: string
  primeiroNome: string
  cargo: string
  posto: string
  situacao: 'ativa' | 'ferias' | 'afastada' | 'desligada'
  /**
   * Null for someone active, and also for someone who left when no end date is found.
   */
  situacaoTexto: string | null
  /** O mês em que entrou pela primeira vez; vazio, se a ficha não diz. */
  desde: Mes | ''
}

export interface ContatoDaEmpresa {
  telefone: string
  email: string
  setor: string
  telefoneUrgente: string
}

export interface ResumoDoPortal {
  pessoa: PessoaNoPortal
  /** As telas que têm alguma coisa para esta pessoa. */
  assuntos: string[]
  /** Nulo: não abriu agora. */
  contagens: Readonly<
    Record<'documentos' | 'assinar' | 'papeis' | 'pedidos' | 'materiais' | 'ponto' | 'turnos', number | null>
  >
  precisaDeVoce: ItemParaFazer[]
  /** Nulo quando o que vem não é o salário de um mês; ausente, a página conta os passos dele. */
  seuMes?: null
  proximoPagamento: PagamentoNoPortal | null
  proximoTurno: DiaDaEscala | null
  /** Nos primeiros dias de uma senha nova, como se criou. */
  senhaNova: string | null
  /**
   * Open requests waiting on the company; `ate` is set only while the deadline has not passed.
   */
  comAEmpresa: { id: string; titulo: string; situacao: string; ate: Dia | null; destino: 'pedir' }[]
  contato: ContatoDaEmpresa
}

/**
 * Limits the search for the next shift: with no work day from today to 21 days ahead, there is no
 * `proximoTurno`.
 */
const DIAS_A_FRENTE = 21
const DIAS_DE_PONTO_A_OLHAR = 10

/**
 * Covers two ways of having no job today: the current contract is not active, so its exit date is
 * used, or it counts as active and the last earlier contract supplies the date.
 */
function comoAcabou(ficha: Funcionario, hoje: Dia): string | null {
  const saida = dataDaSaida(ficha)
  if (!estaAtivaEm(ficha, hoje)) return saida && `Você saiu da empresa em ${diaBr(saida)}.`
  const ultimo = ficha.contratosAnteriores?.at(-1)
  return ultimo ? `O seu contrato acabou em ${diaBr(ultimo.desligamentoEm)}.` : null
}

function pessoaNoPortal({ ficha, temEmprego, hoje }: QuemPedeNoPortal, posto: Posto | null): PessoaNoPortal {
  const { nome, cargo = '', contratosAnteriores = [], admissao = '' } = ficha
  const situacao = situacaoNaData(ficha, hoje)
  // `desde` uses the first earlier contract when there is one, so a rehired person keeps the
  // original month. This relies on `contratosAnteriores` running oldest first, as does `at(-1)` in
  // `comoAcabou`.
  const comum = {
    nome,
    primeiroNome: primeiroNome(nome),
    cargo,
    posto: posto?.nome ?? '',
    desde: (contratosAnteriores[0]?.admissao ?? admissao).slice(0, 7),
  }
  // Tested before holidays and leave, so a status left on the record cannot hide that the job has
  // ended.
  if (!temEmprego) return { ...comum, situacao: 'desligada', situacaoTexto: comoAcabou(ficha, hoje) }
  if (situacao === SITUACAO_FERIAS) return { ...comum, situacao: 'ferias', situacaoTexto: 'Você está de férias.' }
  if (situacao === SITUACAO_AFASTADO)
    return { ...comum, situacao: 'afastada', situacaoTexto: 'Você está em afastamento.' }
  return { ...comum, situacao: 'ativa', situacaoTexto: null }
}

/** O turno em curso não é o próximo: conta o primeiro que ainda não começou. */
function turnoQueVem(dias: readonly DiaDaEscala[], hoje: Dia, agora: string): DiaDaEscala | null {
  // Times compare as text. At 14:00 a shift that began today at 07:00 is skipped and one at 19:00
  // is returned; a start equal to the current time counts as begun. The days must be in order and
  // start no earlier than today, because a day without `entrada` is accepted whatever its date.
  const hora = horaDoInstante(agora)
  return (
    dias.find(({ dia, tipo, entrada }) => tipo === 'trabalha' && (dia > hoje || !entrada || entrada > hora)) ?? null
  )
}

/**
 * Returned requests are left out because they wait on the person and already appear in
 * `precisaDeVoce`. A deadline of today still counts as open: it goes in `ate`, while yesterday's
 * only changes the text.
 */
const emAberto = (pedidos: readonly PedidoDoPortal[], hoje: Dia): ResumoDoPortal['comAEmpresa'] =>
  pedidos
    .filter(({ aberto, estado }) => aberto && estado !== 'devolvido')
    .map(({ id, tipo, estado, prazoEm }) => ({
      id,
      titulo: nomeDoTipo(tipo),
      // "Resposta até" um dia que já foi não diz nada a quem espera.
      situacao: prazoEm && prazoEm < hoje ? `${ESTADOS_NO_PORTAL[estado]} · o prazo passou` : ESTADOS_NO_PORTAL[estado],
      ate: prazoEm && prazoEm >= hoje ? prazoEm : null,
      destino: 'pedir',
    }))

/** Uma fonte que falha não derruba o início, nem se passa por "nada para fazer". */
const leitorDoResumo = ({ contexto }: QuemPedeNoPortal) => {
  // Takes a promise that is already running, so wrapping a read does not delay the others. `oQue`
  // is used only in the log line.
  return async <T>(oQue: string, leitura: Promise<T>): Promise<T | null> => {
    try {
      return await leitura
    } catch (erro) {
      contexto.registro.error({ erro }, `portal: o resumo ficou sem ${oQue}`)
      return null
    }
  }
}

async function lerContato({ contexto, ambiente, ficha }: QuemPedeNoPortal): Promise<ContatoDaEmpresa> {
  const raiz = `orgs/${ambiente}`
  // Without an `empresaId` there is no company to read, and its phone and email become empty
  // strings.
  const [empresa, config] = await Promise.all([
    ficha.empresaId ? contexto.banco.ler<Empresa>(`${raiz}/empresas/${ficha.empresaId}`) : null,
    contexto.banco.ler(`${raiz}/config/${CONFIG_PORTAL_PEDIDOS}`),
  ])
  return {
    telefone: empresa?.telefone ?? '',
    email: empresa?.emailContato ?? '',
    setor: 'RH (Departamento Pessoal)',
    telefoneUrgente: normalizarConfigDosPedidos(config).telefoneUrgente,
  }
}

/** Os dias de ponto que ainda se contestam: os últimos, só até ontem, e sem os que a pessoa já disse à empresa. */
async function diasRecentesParaOlhar(quem: QuemPedeNoPortal, pedidos: readonly PedidoDoPortal[]) {
  // On 5 December the window opens on 25 November, so two months are read; on 20 December the
  // `Set` leaves just one. Whole months come back, hence the final cut by day, which drops today
  // as well. Only open `ponto_esquecido` requests remove a day, so a closed one lets it show
  // again.
  const { hoje } = quem
  const ditos = new Set(pedidos.flatMap(um => (um.aberto && um.tipo === 'ponto_esquecido' ? um.dados.dia : [])))
  const desde = somarDias(hoje, -DIAS_DE_PONTO_A_OLHAR)
  const meses = [...new Set([desde.slice(0, 7), hoje.slice(0, 7)])]
  const dias = await Promise.all(meses.map(mes => lerDiasParaOlhar(quem, mes)))
  return dias.flat().filter(({ dia }) => dia >= desde && dia < hoje && !ditos.has(dia))
}

export const parteDoResumo: ParteDoPortal<ResumoDoPortal> = async quem => {
  const { contexto, ambiente, ficha, temEmprego, hoje, agora } = quem
  const { banco } = contexto
  const raiz = `orgs/${ambiente}`
  const ler = leitorDoResumo(quem)
  // One promise feeds the request list, the materials and the punch days. The last two wait for it
  // and go on with an empty list if it failed.
  const pedidosLidos = ler('os pedidos', pedidosDaPessoa(quem))
  const dela = { filtros: [['funcionarioId', '==', ficha.id]] satisfies Filtro[] }
  // The names match the `Promise.all` entries by position, so a read added or moved in one list
  // must move in the other. Holidays, leaves and counts are grouped under `fora`: if one fails,
  // all three are null. Without a job, schedule and punches are empty lists, not null, so their
  // counts are 0.
  const [
    acesso,
    posto,
    parametros,
    fora,
    contato,
    pedidos,
    publicados,
    paraAssinar,
    papeis,
    materiais,
    dias,
    diasParaOlhar,
  ] = await Promise.all([
    ler('a senha', banco.ler<PessoaDoPortal>(caminhoDoAcesso(ambiente, ficha.id))),
    ler('o posto', lerPosto(banco, ambiente, ficha)),
    ler('os dias de pagamento', banco.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`)),
    ler(
      'as férias e os afastamentos',
      Promise.all([
        banco.buscar<Ferias>(`${raiz}/ferias`, dela),
        banco.buscar<EscalaZerada>(`${raiz}/escalas_zeradas`, dela),
        lerContagens(banco, ambiente, { funcionarioId: ficha.id }),
      ]).then(([ferias, zeradas, { [ficha.id]: contagens }]) => ({ ferias, zeradas, contagens })),
    ),
    lerContato(quem),
    pedidosLidos.then(lidos => lidos?.pedidos ?? null),
    ler('os documentos', lerPublicados(quem)),
    ler('as assinaturas', lerParaAssinar(quem)),
    ler('os papéis do cadastro', lerPapeisDoCadastro(quem)),
    ler(
      'os materiais',
      pedidosLidos.then(lidos => lerMateriais(quem, lidos?.pedidos ?? [])),
    ),
    temEmprego ? ler('a escala', lerDiasDaEscala(quem, { de: hoje, ate: somarDias(hoje, DIAS_A_FRENTE) })) : [],
    temEmprego
      ? ler(
          'o ponto',
          pedidosLidos.then(lidos => diasRecentesParaOlhar(quem, lidos?.pedidos ?? [])),
        )
      : [],
  ])
  // Without `fora` no payment is announced, since a leave or holiday could change which one is
  // due. Payment settings that could not be read go in as an empty object instead.
  const { pagamento, ehSalario } =
    temEmprego && fora
      ? proximoPagamento(ficha, { parametros: parametros ?? {}, ...fora }, hoje)
      : { pagamento: null, ehSalario: false }
  // Keeps null as null rather than 0, so a failed read is not shown as nothing pending.
  const contagem = (lista: readonly unknown[] | null | undefined) => lista?.length ?? null
  // O que não abriu agora continua no menu: a tela dele é que diz o que houve.
  const tem = {
    ponto: true,
    escala: dias?.some(({ tipo }) => tipo === 'trabalha') !== false,
    materiais: materiais?.length !== 0,
    ferias: !!ficha.admissao,
    beneficios: valesDaFicha(ficha).length > 0 || !!ficha.outrosBeneficios?.length || !!ficha.perfilBeneficioId,
  }
  // `seuMes: null` is added only when the next payment is not a salary; otherwise the key is
  // absent, which tells the page to work out the steps itself. An expiry is asked only of someone
  // with a job, while the other sources go in as read.
  return {
    ok: true,
    dados: {
      pessoa: pessoaNoPortal(quem, posto),
      assuntos: Object.entries(tem).flatMap(([assunto, ha]) => (ha ? assunto : [])),
      contagens: {
        documentos: contagem(publicados?.filter(({ pedeResposta }) => pedeResposta)),
        assinar: contagem(paraAssinar?.filter(({ situacao }) => situacao === 'a_assinar')),
        papeis: contagem(papeis?.filter(({ situacao }) => situacao === 'falta')),
        pedidos: contagem(pedidos?.filter(({ aberto }) => aberto)),
        materiais: contagem(materiais),
        ponto: contagem(diasParaOlhar),
        turnos: contagem(dias?.filter(({ tipo }) => tipo === 'trabalha')),
      },
      precisaDeVoce: pendenciasDaPessoa({
        pedidos,
        paraAssinar,
        publicados,
        materiais,
        validades: temEmprego ? validadesDaPessoa(ficha, hoje) : [],
        papeis,
        diasParaOlhar,
      }),
      ...(!ehSalario && { seuMes: null }),
      proximoPagamento: pagamento,
      proximoTurno: turnoQueVem(dias ?? [], hoje, agora),
      senhaNova: senhaNovaNoInicio(acesso?.senhas, agora),
      comAEmpresa: emAberto(pedidos ?? [], hoje),
      contato,
    },
  }
}
