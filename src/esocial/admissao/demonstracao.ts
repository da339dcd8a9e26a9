import type { Ferias } from '@/afastamentos/tipos'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Sindicato } from '@/convencoes/instrumentos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { limparDocumento } from '@/data/texto/documento'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { EscalaZerada, Lotacao } from '@/escalas/tipos'
import { mudancasOrdenadas } from '@/folha/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/folha/parametros'
import { porPessoa } from '@/ponto/frequencia/registrosDoPonto'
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

/** Os eventos de uma empresa em ensaio: os que foram ao governo passam por ele, e os outros esperam. */
function eventosDaEmpresa(empresa: Empresa, acervo: Acervo) {
  const ensaio = ensaioDosExemplos(empresa, acervo)
  const parados: EventoEsocial<object>[] = []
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
  return {
    evento,
    guardar: (um: EventoEsocial<object>) => void parados.push(semIndefinidos(um) as EventoEsocial<object>),
    enviar: <E extends object>(um: EventoEsocial<E>, montar: TipoDeEvento<E>['montar']) =>
      void ensaio.enviar([um], montar, um.criadoEm!),
    documentos: () => [...ensaio.documentos(), ...parados.map(um => documento(COLECOES_DO_ESOCIAL.eventos, um))],
  }
}

interface Cenario {
  hoje: Dia
  cadastro: CadastroDoContrato & { empresa: Empresa }
  eventos: ReturnType<typeof eventosDaEmpresa>
}

function admitir({ hoje, cadastro, eventos }: Cenario, ficha: Funcionario): void {
  const rascunho = rascunhoDaPessoa(ficha, entradaDaAdmissao(ficha, cadastro), ficha.admissao!)
  const vespera = [somarDias(ficha.admissao!, -1), somarDias(hoje, -1)].sort()[0]!
  eventos.enviar<EntradaDaAdmissao>(eventos.evento('S-2200', rascunho, vespera), montarS2200)
}

function mudancaDeContrato({ cadastro, eventos }: Cenario, ficha: Funcionario, dia: Dia, comoEntrou = ficha) {
  const entrada = entradaDaAlteracaoContratual(ficha, cadastro, dia, entradaDaAdmissao(comoEntrou, cadastro).contrato)
  return eventos.evento(
    'S-2206',
    { ...rascunhoDaPessoa(ficha, entrada, dia, `_${dia}`), origem: { dtAlteracao: dia } },
    dia,
  )
}

/** Os da última semana esperam aprovação, e um antigo ficou esquecido até perder o prazo. */
function aumentos(cenario: Cenario, pessoas: readonly Funcionario[]): void {
  const { hoje, eventos } = cenario
  const todos = pessoas.flatMap(ficha =>
    mudancasOrdenadas(ficha.vigenciasContratuais).map(({ aPartirDe }) => ({ ficha, aPartirDe })),
  )
  const esquecido = todos.find(({ aPartirDe }) => aPartirDe < somarDias(hoje, -50))
  for (const aumento of todos) {
    const evento = mudancaDeContrato(cenario, aumento.ficha, aumento.aPartirDe)
    if (aumento === esquecido || aumento.aPartirDe >= somarDias(hoje, -7)) eventos.guardar(evento)
    else eventos.enviar(evento, montarS2206)
  }
}

const abreviar = (nome: string) => nome.replace(/ (\S)\S+ /, ' $1. ')

/** Quatro pessoas mudaram de casa: duas foram com o nome abreviado, uma voltou com aviso, e a última espera nova tentativa. */
function mudancasDeEndereco({ hoje, cadastro, eventos }: Cenario, pessoas: readonly Funcionario[]): void {
  const dia = somarDias(hoje, -2)
  for (const [i, ficha] of pessoas.entries()) {
    const enviada = i < 2 ? { ...ficha, nome: abreviar(ficha.nome) } : ficha
    const rascunho = rascunhoDaPessoa(
      ficha,
      entradaDaAlteracaoCadastral(enviada, cadastro.empresa.id, dia),
      dia,
      `_${dia}`,
    )
    const evento = eventos.evento('S-2205', { ...rascunho, origem: { dtAlteracao: dia } }, dia)
    const aviso = { codigo: '1017', tipo: 2, descricao: 'O CEP informado não foi localizado na base dos Correios.' }
    if (i < 3) eventos.enviar({ ...evento, ...(i === 2 && { ocorrencias: [aviso] }) }, montarS2205)
    else
      eventos.guardar({
        ...evento,
        situacao: 'na_fila',
        aprovadoEm: evento.criadoEm,
        tentativas: 2,
        ultimoErro: 'O governo não respondeu a tempo.',
        proximaTentativaEm: aTarde(somarDias(hoje, 1)),
      })
  }
}

function afastamentos({ hoje, cadastro, eventos }: Cenario, pessoas: readonly Funcionario[], acervo: Acervo): void {
  const detalhes = mapaPorId(acervo<Ausencia>('ocorrencias_detalhe'))
  const ausencias = porPessoa(acervo<Ausencia>('ocorrencias').map(dia => ({ ...detalhes.get(dia.id), ...dia })))
  const zeradas = porPessoa(acervo<EscalaZerada>('escalas_zeradas'))
  const ferias = porPessoa(acervo<Ferias>('ferias'))
  for (const ficha of pessoas) {
    const { id } = ficha
    const registros = { daPessoa: ausencias.get(id) ?? [], inss: zeradas.get(id) ?? [], ferias: ferias.get(id) }
    for (const devido of afastamentosDaPessoa({ ficha, empresaId: cadastro.empresa.id, ...registros })) {
      const dia = devido.entrada.inicio.dtIniAfast
      if (dia > hoje || dia < somarDias(hoje, -180)) continue
      const evento = eventos.evento('S-2230', rascunhoDoAfastamento(ficha, devido), dia)
      if (dia >= somarDias(hoje, -10)) eventos.guardar(evento)
      else eventos.enviar(evento, montarS2230)
    }
  }
}

function comSindicato(empresa: Empresa, acervo: Acervo): Empresa {
  const sindicatos = acervo<Sindicato>('sindicatos')
  const daCategoria = empresa.id === SERVICOS ? /asseio|limpeza/i : /vigil/i
  const sindicato = sindicatos.find(({ nome, cnpj }) => cnpj && daCategoria.test(nome)) ?? sindicatos[0]
  return { ...empresa, esocial: { ...empresa.esocial, cnpjSindicatoPadrao: limparDocumento(sindicato?.cnpj) } }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['esocial/ambiente', 'convencoes', 'folha/contrato', 'afastamentos/ausencias', 'afastamentos/ferias'],
  gerar(hoje, acervo) {
    const empresas = acervo<Empresa>('empresas').map(empresa => comSindicato(empresa, acervo))
    const empresa = empresas.find(({ id }) => id === SERVICOS)!
    const cargos = acervo<ParametrosDoDp & { id: string }>('config').find(({ id }) => id === 'dp')?.cargos
    const cadastro = { empresa, cargos, lotacoes: acervo<Lotacao>('escalas') }
    const cenario = { hoje, cadastro, eventos: eventosDaEmpresa(empresa, acervo) }
    const contexto = contextoDeEnsaio(empresa, hoje)!
    const pessoas = acervo<Funcionario>('funcionarios').filter(
      ficha => ficha.empresaId === SERVICOS && montarS2200(entradaDaAdmissao(ficha, cadastro), contexto).ok,
    )
    const ficam = pessoas.filter(ficha => estaAtiva(ficha) && !ficha.desligamentoEm && !ficha.vigenciasContratuais)
    const mudaram = ficam.filter(ficha => !ficha.experienciaDias).slice(0, 4)
    const prorrogada = ficam.find(ficha => ficha.experienciaProrrogacaoDias && ficha.admissao! < hoje)
    const comoEntrou = (ficha: Funcionario): Funcionario => ({
      ...ficha,
      ...(mudaram.includes(ficha) && { numero: String(Number(ficha.numero) + 40) }),
      ...(ficha === prorrogada && { experienciaProrrogacaoDias: 0 }),
    })
    for (const ficha of pessoas) admitir(cenario, comoEntrou(ficha))
    if (prorrogada) cenario.eventos.guardar(mudancaDeContrato(cenario, prorrogada, hoje, comoEntrou(prorrogada)))
    aumentos(cenario, pessoas)
    mudancasDeEndereco(cenario, mudaram)
    afastamentos(cenario, pessoas, acervo)
    return [
      ...empresas.map(({ id, esocial }) => documento('empresas', { id, esocial })),
      ...cenario.eventos.documentos(),
    ]
  },
}
