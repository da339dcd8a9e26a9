/*
 * Generates the eSocial events of the demonstration data. For each company it builds real entries
 * from the fictitious fichas and sends most of them through a rehearsal of the government, using
 * the same montar functions as the live events, while a few stay as drafts awaiting approval. A
 * Cenario carries the company's data and the shared event store through admissions, contract
 * changes, address changes and leaves. The documents are collected at the end, after those steps
 * have filled the store.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Sindicato } from '@/convencoes/instrumentos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { EscalaZerada, Lotacao } from '@/escalas/tipos'
import { afastamentosDaPessoa } from '../afastamentos/afastamentosDaPessoa'
import { montarS2230 } from '../afastamentos/montarS2230'
import { rascunhoDoAfastamento } from '../afastamentos/rascunhoDoAfastamento'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { semIndefinidos } from '../eventos/servidor/mesa'
import { chaveDaCorrente } from '../eventos/servidor/rascunhos'
import type { Rascunho, TipoDeEvento } from '../eventos/servidor/tipoDeEvento'
import { contextoDeEnsaio } from '../montagem/contexto'
import { ensaioDosExemplos } from '../servidor/governo/ensaio/ensaioDosExemplos'
import type { EventoEsocial } from '../tipos'
import { entradaDaAlteracaoCadastral, entradaDaAlteracaoContratual, montarS2205, montarS2206 } from './alteracoes'
import type { CadastroDoContrato } from './contrato'
import { type EntradaDaAdmissao, entradaDaAdmissao } from './entradaDaAdmissao'
import { montarS2200 } from './montarS2200'
import { rascunhoDaPessoa } from './rascunhoDaPessoa'

const aTarde = (dia: Dia) => `${dia}T16:10:00.000Z`
/**
 * Events dated within this many days of today are the candidates to be left waiting.
 */
const DIAS_A_ESPERAR = 10

/** Os eventos de uma empresa em ensaio: os que foram ao governo passam por ele, e os outros esperam. */
function eventosDaEmpresa(empresa: Empresa, acervo: Acervo) {
  // One rehearsal and one list of drafts per company, shared by the functions returned below;
  // calling this twice would split the events between two stores.
  const ensaio = ensaioDosExemplos(empresa, acervo)
  const parados: EventoEsocial<object>[] = []
  // Wraps a draft in the fields of a stored event. The id comes from the code and the fact, with
  // each run of characters other than letters, digits, underscore and hyphen turned into one
  // hyphen: "a/b 1" gives "a-b-1".
  const evento = <E extends object>(
    codigo: string,
    { fato, ...rascunho }: Rascunho<E>,
    dia: Dia,
  ): EventoEsocial<E> => ({
    id: `${codigo}_${fato.replace(/[^\w-]+/g, '-')}`,
    codigo,
    ...rascunho,
    situacao: 'rascunho',
    ambiente: 'falso',
    empresaId: empresa.id,
    chave: chaveDaCorrente(codigo, 'falso', empresa.id, fato),
    versao: 1,
    operacao: 'original',
    tentativas: 0,
    criadoEm: horaPassada(aTarde(dia)),
  })
  // documentos is a function because it reads both stores when called; called before the events
  // are added, it would miss them.
  return {
    evento,
    guardar: (um: EventoEsocial<object>) => void parados.push(semIndefinidos(um) as EventoEsocial<object>),
    // The event's creation time also serves as the time of sending.
    enviar: <E extends object>(um: EventoEsocial<E>, montar: TipoDeEvento<E>['montar']) =>
      void ensaio.enviar([um], montar, um.criadoEm!),
    documentos: () => [...ensaio.documentos(), ...parados.map(um => documento(COLECOES_DO_ESOCIAL.eventos, um))],
  }
}

/**
 * What the steps for one company have in common; eventos is the part that changes as they run.
 */
interface Cenario {
  hoje: Dia
  cadastro: CadastroDoContrato & { empresa: Empresa }
  eventos: ReturnType<typeof eventosDaEmpresa>
  /** As do alto das listas, a que não falta nada. */
  primeiros: ReadonlySet<string>
}

/**
 * Needs an admission date, so it must receive people whose admission has already been checked.
 */
function admitir({ hoje, cadastro, eventos }: Cenario, ficha: Funcionario): void {
  const rascunho = rascunhoDaPessoa(ficha, entradaDaAdmissao(ficha, cadastro), ficha.admissao!)
  // The earlier of the eve of the admission and yesterday. With today at 2025-06-10, an admission
  // on 2025-06-16 would give the 15th, still in the future, so the 9th is used. Sorting works
  // because the days are ISO strings.
  const vespera = [somarDias(ficha.admissao!, -1), somarDias(hoje, -1)].sort()[0]!
  eventos.enviar<EntradaDaAdmissao>(eventos.evento('S-2200', rascunho, vespera), montarS2200)
}

/** O que ainda está no começo do prazo: só o mais novo espera aprovação, e o resto já foi. */
function enviarMenosOMaisNovo<E extends object>(
  { hoje, eventos, primeiros }: Cenario,
  daEmpresa: readonly { funcionarioId: string; dia: Dia; evento: EventoEsocial<E> }[],
  montar: TipoDeEvento<E>['montar'],
): void {
  // The filter makes a new array, so the sort leaves daEmpresa in its own order for the loop
  // below. With no recent candidate this is undefined and every event is sent.
  const espera = daEmpresa
    .filter(({ dia, funcionarioId }) => dia >= somarDias(hoje, -DIAS_A_ESPERAR) && !primeiros.has(funcionarioId))
    .sort((a, b) => compararTexto(a.dia, b.dia))
    .at(-1)
  for (const um of daEmpresa) {
    // Compared by reference, so exactly one item is held back even if another has the same day.
    if (um === espera) eventos.guardar(um.evento)
    else eventos.enviar(um.evento, montar)
  }
}

function aumentos(cenario: Cenario, pessoas: readonly Funcionario[]): void {
  const { cadastro, eventos } = cenario
  const mudancas = pessoas.flatMap(ficha =>
    mudancasOrdenadas(ficha.vigenciasContratuais).map(({ aPartirDe: dia }) => {
      // The contract at admission serves as the earlier one, so a later end date shows up as an
      // extension.
      const entrada = entradaDaAlteracaoContratual(ficha, cadastro, dia, entradaDaAdmissao(ficha, cadastro).contrato)
      // The day goes in as a suffix because one person can have several changes, and each needs a
      // draft of its own.
      const rascunho = { ...rascunhoDaPessoa(ficha, entrada, dia, `_${dia}`), origem: { dtAlteracao: dia } }
      return { funcionarioId: ficha.id, dia, evento: eventos.evento('S-2206', rascunho, dia) }
    }),
  )
  enviarMenosOMaisNovo(cenario, mudancas, montarS2206)
}

/**
 * Shortens the first word that has a space on both sides: "Primeiro Segundo Terceiro" becomes
 * "Primeiro S. Terceiro". A name of two words stays as it is.
 */
const abreviar = (nome: string) => nome.replace(/ (\S)\S+ /, ' $1. ')

/** Três pessoas mudaram de casa: uma foi com o nome abreviado, e o governo recusou-a; outra voltou com um aviso. */
function mudancasDeEndereco({ hoje, cadastro, eventos }: Cenario, pessoas: readonly Funcionario[]): void {
  // The event is created two days ago, while the change itself happened fifteen days ago.
  const dia = somarDias(hoje, -2)
  // Contaram-no tarde: o prazo da que foi recusada, no dia 15 do mês seguinte, já está à vista.
  const dtAlteracao = somarDias(hoje, -15)
  const aviso = { codigo: '1017', tipo: 2, descricao: 'O CEP informado não foi localizado na base dos Correios.' }
  for (const [i, ficha] of pessoas.entries()) {
    // Only the first person gets the shortened name, and only in the entry: the draft below is
    // still tied to the untouched ficha.
    const enviada = i ? ficha : { ...ficha, nome: abreviar(ficha.nome) }
    const entrada = entradaDaAlteracaoCadastral(enviada, cadastro.empresa.id, dtAlteracao)
    const rascunho = { ...rascunhoDaPessoa(ficha, entrada, dtAlteracao, `_${dtAlteracao}`), origem: { dtAlteracao } }
    const evento = eventos.evento('S-2205', rascunho, dia)
    // The second person's event already carries the warning when sent. For the others the spread
    // of false adds nothing.
    eventos.enviar({ ...evento, ...(i === 1 && { ocorrencias: [aviso] }) }, montarS2205)
  }
}

function afastamentos(cenario: Cenario, pessoas: readonly Funcionario[], acervo: Acervo): void {
  const { hoje, cadastro, eventos } = cenario
  const detalhes = mapaPorId(acervo<Ausencia>('ocorrencias_detalhe'))
  // The occurrence is spread last, so its own fields win over those of the detail with the same
  // id. An occurrence without detail passes unchanged.
  const ausencias = porPessoa(acervo<Ausencia>('ocorrencias').map(dia => ({ ...detalhes.get(dia.id), ...dia })))
  const zeradas = porPessoa(acervo<EscalaZerada>('escalas_zeradas'))
  const ferias = porPessoa(acervo<Ferias>('ferias'))
  const devidos = pessoas.flatMap(ficha => {
    const { id } = ficha
    // A person without absences or zeroed schedules gets empty lists, while ferias may be
    // undefined.
    const registros = { daPessoa: ausencias.get(id) ?? [], inss: zeradas.get(id) ?? [], ferias: ferias.get(id) }
    return afastamentosDaPessoa({ ficha, empresaId: cadastro.empresa.id, ...registros }).flatMap(devido => {
      const dia = devido.entrada.inicio.dtIniAfast
      // Keeps leaves that started between 180 days ago and today, both included. The empty list
      // makes flatMap drop the others.
      if (dia > hoje || dia < somarDias(hoje, -180)) return []
      return { funcionarioId: id, dia, evento: eventos.evento('S-2230', rascunhoDoAfastamento(ficha, devido), dia) }
    })
  })
  enviarMenosOMaisNovo(cenario, devidos, montarS2230)
}

function comSindicato(empresa: Empresa, acervo: Acervo): Empresa {
  const sindicatos = acervo<Sindicato>('sindicatos')
  // Each company looks for the union of its own trade, and a match must have a CNPJ. Failing that,
  // the first union in the list is used.
  const daCategoria = empresa.id === SERVICOS ? /asseio|limpeza/i : /vigil/i
  const sindicato = sindicatos.find(({ nome, cnpj }) => cnpj && daCategoria.test(nome)) ?? sindicatos[0]
  // Returns a copy with the default union CNPJ, which contratoDaEntrada uses when neither the
  // régua nor the ficha has one. Without it conferirContrato would block those contracts.
  return { ...empresa, esocial: { ...empresa.esocial, cnpjSindicatoPadrao: limparDocumento(sindicato?.cnpj) } }
}

function eventosDasPessoas(empresa: Empresa, hoje: Dia, acervo: Acervo) {
  // The roles are kept in the 'dp' settings document; their CBO codes are looked up from there.
  const cargos = acervo<ParametrosDoDp & { id: string }>('config').find(({ id }) => id === 'dp')?.cargos
  const cadastro = { empresa, cargos, lotacoes: acervo<Lotacao>('escalas') }
  const fichas = acervo<Funcionario>('funcionarios')
  const primeiros = primeirosDaLista(fichas, hoje)
  const cenario = { hoje, cadastro, eventos: eventosDaEmpresa(empresa, acervo), primeiros }
  const contexto = contextoDeEnsaio(empresa, hoje)!
  // Quem já tinha saído quando a empresa passou a enviar por aqui ficou no sistema anterior.
  const pessoas = fichas
    .filter(ficha => ficha.empresaId === empresa.id && (estaAtivaEm(ficha, hoje) || ficha.rescisaoId))
    .filter(ficha => montarS2200(entradaDaAdmissao(ficha, cadastro), contexto).ok)
  // Admissions go first because the later events concern the same people and pass through the same
  // rehearsal.
  for (const ficha of pessoas) admitir(cenario, ficha)
  aumentos(cenario, pessoas)
  if (empresa.id === SERVICOS) {
    // Leaves out people who have a departure, contract changes or a trial period, so that the
    // address change stays apart from those stories.
    const ficam = pessoas.filter(
      ficha => !ficha.desligamentoEm && !ficha.vigenciasContratuais && !ficha.experienciaDias,
    )
    // Up to three people, because mudancasDeEndereco gives the first and the second their own
    // outcomes by position. The people at the top of the lists are left out, as one event is meant
    // to be refused.
    mudancasDeEndereco(cenario, ficam.filter(({ id }) => !primeiros.has(id)).slice(0, 3))
  }
  afastamentos(cenario, pessoas, acervo)
  return cenario.eventos.documentos()
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['esocial/ambiente', 'convencoes', 'cadastro/contrato', 'afastamentos/ausencias', 'afastamentos/rescisao'],
  // The company must receive its union before its events are generated, since the entries read it
  // from there. Its own document carries just the id and the esocial block.
  gerar: (hoje, acervo) =>
    acervo<Empresa>('empresas').flatMap(ficha => {
      const empresa = comSindicato(ficha, acervo)
      return [
        documento('empresas', { id: empresa.id, esocial: empresa.esocial }),
        ...eventosDasPessoas(empresa, hoje, acervo),
      ]
    }),
}
