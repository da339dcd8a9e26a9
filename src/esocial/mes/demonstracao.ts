import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { fonteDaBase } from '@/data/base/fonte'
import { type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import {
  type CabecalhoDaFolha,
  FOLHA_COM_LINHAS,
  type FolhaFechada,
  type LinhaDaFolhaFechada,
} from '@/folha/folhaFechada'
import { type EncargosDaEmpresa, encargosDaEmpresa } from '@/folha/parametros/encargos'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { semIndefinidos } from '../eventos/servidor/mesa'
import { chaveDaCorrente } from '../eventos/servidor/rascunhos'
import { ensaioDosExemplos } from '../servidor/governo/ensaio/ensaioDosExemplos'
import type { EventoEsocial, TotalizadorDoEsocial } from '../tipos'
import type { CompetenciaDoEsocial } from './competencia'
import { registroDoPeriodo } from './conferirPeriodo'
import { type EntradaDaRemuneracao, montarS1200, montarS1210, montarS1299 } from './montarPeriodicos'
import { type DadosDoPeriodo, nomeDoPeriodo } from './periodo'
import { planoDoPeriodo } from './planoDoPeriodo'
import { fatoDaProposta, impede, type Proposta } from './proposta'

const PLANO_DE_SAUDE = { cnpjOperadora: '11444777000161', registroAns: '999001' }
const SALARIO_A_MENOS = 120_00

function folhasDaEmpresa(acervo: Acervo): FolhaFechada[] {
  const linhas = acervo<{ id: string; competencia: Mes; empresaId: string; linha: LinhaDaFolhaFechada }>(
    FOLHA_COM_LINHAS.linhas,
  ).filter(({ empresaId }) => empresaId === SERVICOS)
  return acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao)
    .filter(({ empresaId }) => empresaId === SERVICOS)
    .map(folha => ({
      ...folha,
      linhas: linhas.flatMap(({ competencia, linha }) => (competencia === folha.competencia ? linha : [])),
    }))
}

const rascunho = <E extends object>(
  fato: string,
  evento: Omit<EventoEsocial<E>, 'id' | 'situacao'>,
): EventoEsocial<E> => ({
  id: `${evento.codigo}_${fato}`,
  ambiente: 'falso',
  empresaId: SERVICOS,
  versao: 1,
  situacao: 'rascunho',
  operacao: 'original',
  ...evento,
  chave: chaveDaCorrente(evento.codigo, 'falso', SERVICOS, fato),
})

const rascunhos = <E extends object>(propostas: Proposta<E>[], criadoEm: string) =>
  propostas.flatMap(proposta => {
    const { pendencias, ...evento } = proposta
    return pendencias.some(impede) ? [] : rascunho(fatoDaProposta(proposta), { ...evento, criadoEm })
  })

/** Como se a folha de uma pessoa tivesse sido corrigida depois de enviada. */
function declararAMenos([primeira]: Proposta<EntradaDaRemuneracao>[]): void {
  const salario = primeira?.entrada.demonstrativos[0]?.itens[0]
  if (salario && salario.vrRubrCentavos > SALARIO_A_MENOS) salario.vrRubrCentavos -= SALARIO_A_MENOS
}

/** Três meses no ensaio: um que bate, um com diferença, e o passado, que só tem os pagamentos em rascunho. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento', 'esocial/ambiente', 'esocial/rubricas'],
  gerar(hoje, acervo) {
    const ficha = acervo<Empresa>('empresas').find(({ id }) => id === SERVICOS)!
    const esocial = { ...ficha.esocial, planoDeSaude: PLANO_DE_SAUDE }
    const empresa = { ...ficha, esocial }
    const dp = acervo<{ id: string; empresas?: EncargosDaEmpresa[] }>('config').find(({ id }) => id === 'dp')
    const folhas = folhasDaEmpresa(acervo)
    const comuns = {
      empresa,
      pessoas: mapaPorId(acervo<Funcionario>('funcionarios')),
      tabela: acervo<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas).filter(({ empresaId }) => empresaId === SERVICOS),
      encargos: encargosDaEmpresa([empresa], dp ?? null, SERVICOS),
      baseLegal: fonteDaBase(),
    }
    const dadosDe = (perApur: Mes): DadosDoPeriodo & typeof comuns => ({
      ...comuns,
      perApur,
      eventos: [],
      folhas: folhas.filter(
        ({ competencia, pagamentoEm }) => competencia === perApur || pagamentoEm?.startsWith(perApur),
      ),
    })
    const ensaio = ensaioDosExemplos(empresa, acervo)
    const guardados = <T>(colecao: string) =>
      ensaio.documentos().flatMap(doc => (doc.colecao === colecao ? ({ id: doc.id, ...doc.dados } as T) : []))

    function fechar(perApur: Mes, comDiferenca: boolean): CompetenciaDoEsocial {
      const as = (hora: string) => `${proximaCompetencia(perApur)}-09T${hora}:00.000Z`
      const dados = dadosDe(perApur)
      const { remuneracoes, pagamentos } = planoDoPeriodo(dados)
      if (comDiferenca) declararAMenos(remuneracoes)
      ensaio.enviar(rascunhos(remuneracoes, as('13:00')), montarS1200, as('13:10'))
      const pagos = ensaio.enviar(rascunhos(pagamentos, as('13:00')), montarS1210, as('13:20'))
      const entrada = {
        perApur,
        evtRemun: true,
        evtPgtos: pagos.length > 0,
        evtInfoComplPer: false,
        transDCTFWeb: false,
      }
      const fechamento = {
        codigo: 'S-1299',
        competencia: perApur,
        rotulo: nomeDoPeriodo(perApur),
        referencia: { tipo: 'mes' },
        entrada,
      }
      ensaio.enviar([rascunho(perApur, fechamento)], montarS1299, as('14:00'))
      const totalizadores = guardados<TotalizadorDoEsocial>(COLECOES_DO_ESOCIAL.totalizadores).filter(
        ({ competencia }) => competencia === perApur,
      )
      return registroDoPeriodo(
        { ...dados, totalizadores, eventos: guardados(COLECOES_DO_ESOCIAL.eventos) },
        'falso',
        as('14:01'),
      )
    }

    const passado = mesAnterior(hoje.slice(0, 7))
    const emAndamento = dadosDe(passado)
    const em = `${passado}-27T13:00:00.000Z`
    const registros = [
      fechar(mesAnterior(mesAnterior(passado)), false),
      fechar(mesAnterior(passado), true),
      registroDoPeriodo({ ...emAndamento, totalizadores: [] }, 'falso', em),
    ]
    return [
      documento('empresas', { id: SERVICOS, esocial }),
      ...ensaio.documentos(),
      ...rascunhos(planoDoPeriodo(emAndamento).pagamentos, em).map(evento =>
        documento(COLECOES_DO_ESOCIAL.eventos, evento),
      ),
      ...registros.map(registro =>
        documento(COLECOES_DO_ESOCIAL.competencias, semIndefinidos(registro) as CompetenciaDoEsocial),
      ),
    ]
  },
}
