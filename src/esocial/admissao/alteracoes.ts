import { MOTIVOS_DA_MUDANCA } from '@/cadastro/contrato/termos'
import { mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { dataDoCampo } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem } from '../montagem/resultado'
import { elementoXml } from '../montagem/xml'
import { conferirContrato } from './conferirContrato'
import {
  type CadastroDoContrato,
  type ContratoDaEntrada,
  contratoDaEntrada,
  diaDaChegada,
  fichaRegistradaEm,
} from './contrato'
import {
  BRASIL,
  conferirDadosPessoais,
  type DadosPessoais,
  dadosPessoaisDaEntrada,
  fraseDoCpfInvalido,
} from './dadosPessoais'
import { filhosDaPessoa } from './gruposDaPessoa'
import { filhosDoRegime, grupoDoAprendiz, grupoDoContrato } from './gruposDoContrato'
import { elementoDeTexto } from './textoLivre'

interface Alteracao {
  empresaId: string
  funcionarioId: string
  dtAlteracao: Dia
}

export interface EntradaDaAlteracaoCadastral extends Alteracao {
  trabalhador: DadosPessoais
}

export interface EntradaDaAlteracaoContratual extends Alteracao {
  cpf: string
  contrato: ContratoDaEntrada
  dtEf: Dia | null
  dscAlt: string | null
  prorrogacao: boolean
  /** Não vai ao governo: distingue a mudança desfeita da que se registrou igual, depois. */
  registradaEm: string | null
}

/** O que só um S-2205 muda. O CPF e o nascimento se corrigem retificando a admissão. */
export const dadosAlteraveis = ({ cpf: _cpf, dtNascto: _dia, paisNascto: _pais, ...dados }: DadosPessoais): object =>
  dados

/** O que só um S-2206 muda. */
export function contratoAlteravel(contrato: ContratoDaEntrada): object {
  const { matricula: _m, dtAdm: _a, cadIni: _i, dtOpcFGTS: _f, clauAssec: _c, horario, ...termos } = contrato
  return { ...termos, horario: { ...horario, presumido: null } }
}

export const entradaDaAlteracaoCadastral = (
  ficha: Funcionario,
  empresaId: string,
  dtAlteracao: Dia,
): EntradaDaAlteracaoCadastral => ({
  empresaId,
  funcionarioId: ficha.id,
  dtAlteracao,
  trabalhador: dadosPessoaisDaEntrada(ficha),
})

/** `anterior` é o contrato que o governo tinha na véspera. */
export function entradaDaAlteracaoContratual(
  ficha: Funcionario,
  cadastro: CadastroDoContrato,
  dtAlteracao: Dia,
  anterior?: ContratoDaEntrada,
): EntradaDaAlteracaoContratual {
  const contrato = contratoDaEntrada(fichaRegistradaEm(ficha, dtAlteracao), cadastro, dtAlteracao)
  const mudanca = mudancasOrdenadas(ficha.vigenciasContratuais).find(({ aPartirDe }) => aPartirDe === dtAlteracao)
  const prorrogacao = !!anterior?.dtTerm && !!contrato.dtTerm && contrato.dtTerm > anterior.dtTerm
  const motivo = mudanca && MOTIVOS_DA_MUDANCA[mudanca.motivo].rotulo
  return {
    empresaId: cadastro.empresa?.id ?? '',
    funcionarioId: ficha.id,
    dtAlteracao,
    cpf: soDigitos(ficha.cpf),
    contrato,
    dtEf: mudanca?.dtEf ?? null,
    dscAlt: prorrogacao ? 'Prorrogação do contrato' : (mudanca?.motivo !== 'outro' && motivo) || null,
    prorrogacao,
    registradaEm: mudanca?.em ?? null,
  }
}

/** Nulo quando a pessoa tinha contrato com a empresa nesse dia. */
export function porQueNaoValeNoDia(ficha: Funcionario, dia: Dia): string | null {
  const chegada = diaDaChegada(ficha)
  const saida = ficha.desligamentoEm
  if (chegada && dia < chegada) return `O dia ${diaBr(dia)} é anterior à admissão (${diaBr(chegada)}).`
  return ehDiaIso(saida) && dia > saida ? `O dia ${diaBr(dia)} é posterior ao desligamento (${diaBr(saida)}).` : null
}

export function montarS2205(entrada: EntradaDaAlteracaoCadastral, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const { funcionarioId, dtAlteracao, trabalhador } = entrada
  const coletor = new ColetorDePendencias(entrada)
  conferirContextoDaMontagem(contexto, coletor, 'trab')
  conferirDadosPessoais(coletor, trabalhador, funcionarioId, dtAlteracao)
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtAltCadastral', especie: 'trab' }, [
      elementoXml('ideTrabalhador', [elementoXml('cpfTrab', trabalhador.cpf)]),
      elementoXml('alteracao', [
        elementoXml('dtAlteracao', dataDoCampo(dtAlteracao, 'dtAlteracao')),
        elementoXml(
          'dadosTrabalhador',
          filhosDaPessoa(trabalhador, elementoXml('paisNac', trabalhador.paisNac || BRASIL)),
        ),
      ]),
    ]),
  )
}

export function montarS2206(entrada: EntradaDaAlteracaoContratual, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const { funcionarioId, dtAlteracao, cpf, contrato } = entrada
  const coletor = new ColetorDePendencias(entrada)
  conferirContextoDaMontagem(contexto, coletor, 'trab')
  if (!cpfValido(cpf))
    coletor.impede('pessoa.cpf', fraseDoCpfInvalido(cpf), localDaCorrecao.ficha(funcionarioId, 'cpf'))
  conferirContrato(coletor, contrato, funcionarioId, dtAlteracao)
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtAltContratual', especie: 'trab' }, [
      elementoXml('ideVinculo', [elementoXml('cpfTrab', cpf), elementoXml('matricula', contrato.matricula)]),
      elementoXml('altContratual', [
        elementoXml('dtAlteracao', dataDoCampo(dtAlteracao, 'dtAlteracao')),
        elementoXml('dtEf', entrada.dtEf),
        elementoDeTexto('dscAlt', entrada.dscAlt, 150),
        elementoXml('vinculo', [
          elementoXml('tpRegPrev', '1'),
          elementoXml('infoRegimeTrab', [
            elementoXml('infoCeletista', [...filhosDoRegime(contrato), grupoDoAprendiz(contrato)]),
          ]),
          grupoDoContrato(contrato),
        ]),
      ]),
    ]),
  )
}
