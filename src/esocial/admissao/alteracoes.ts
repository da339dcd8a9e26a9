/*
 * Builds the two change events for someone already admitted: S-2205 for personal data and S-2206
 * for the contract. An entry function first turns the ficha into plain data for one day, and the
 * matching montar function then runs the checks into a ColetorDePendencias before handing the XML
 * writing to montarComPendencias as a callback. Both events send the full current picture rather
 * than a difference, so a blank in the ficha counts as a value. The remaining helpers pick the
 * part of an entry that such an event can change and say why a day falls outside the person's time
 * at the company.
 */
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

/**
 * Both kinds of change are identified by company, person and the day the change takes effect.
 */
interface Alteracao {
  empresaId: string
  funcionarioId: string
  dtAlteracao: Dia
}

export interface EntradaDaAlteracaoCadastral extends Alteracao {
  trabalhador: DadosPessoais
  /** Não vai ao governo: o que ele tem da pessoa foi todo de outro sistema, e a ficha pode não o ter trazido. */
  primeiraDaqui?: boolean
}

/**
 * The CPF travels beside the contract because ContratoDaEntrada has no field for it, and
 * montarS2206 needs it to identify the bond.
 */
export interface EntradaDaAlteracaoContratual extends Alteracao {
  cpf: string
  contrato: ContratoDaEntrada
  /**
   * Both this and dscAlt are null when no recorded change starts on dtAlteracao, except that an
   * extension still fills dscAlt.
   */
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
  // The discarded fields belong to the admission, so a difference in them must not count as a
  // contract change. Blanking horario.presumido makes two contracts that differ only there come
  // out equal.
  const { matricula: _m, dtAdm: _a, cadIni: _i, dtOpcFGTS: _f, clauAssec: _c, horario, ...termos } = contrato
  return { ...termos, horario: { ...horario, presumido: null } }
}

/**
 * Reads the ficha as it stands now: unlike the contractual entry, no version dated dtAlteracao is
 * worked out for personal data.
 */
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
  // The ficha is first taken back to what was registered on dtAlteracao. Passing it as it is today
  // would put later raises or role changes into an older event.
  const contrato = contratoDaEntrada(fichaRegistradaEm(ficha, dtAlteracao), cadastro, dtAlteracao)
  // Only an exact match on the starting day counts. Without one, mudanca is undefined and the
  // fields drawn from it become null.
  const mudanca = mudancasOrdenadas(ficha.vigenciasContratuais).find(({ aPartirDe }) => aPartirDe === dtAlteracao)
  // An extension needs an end date on both sides and a later one now. Admitted on 2025-03-01 with
  // 45 days, the term ends on 2025-04-14; with 45 more it ends on 2025-05-29, so this is true.
  // Going to an indefinite contract leaves dtTerm null and gives false.
  const prorrogacao = !!anterior?.dtTerm && !!contrato.dtTerm && contrato.dtTerm > anterior.dtTerm
  const motivo = mudanca && MOTIVOS_DA_MUDANCA[mudanca.motivo].rotulo
  // For dscAlt, the extension wins over the recorded reason. The reason 'outro' gives null,
  // because its label would describe nothing.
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
  // Someone who came by transfer is measured from the transfer day, since diaDaChegada puts it
  // before the admission.
  const chegada = diaDaChegada(ficha)
  const saida = ficha.desligamentoEm
  // Both ends are inclusive: the day of arrival and the day of departure are themselves valid. ISO
  // days compare correctly as strings.
  if (chegada && dia < chegada) return `O dia ${diaBr(dia)} é anterior à admissão (${diaBr(chegada)}).`
  // The ehDiaIso test has to come first, because any day is greater than an empty string and a
  // person still employed would be reported as gone.
  return ehDiaIso(saida) && dia > saida ? `O dia ${diaBr(dia)} é posterior ao desligamento (${diaBr(saida)}).` : null
}

/** Uma alteração troca o cadastro inteiro da pessoa: o que a ficha tem em branco, o governo deixa de ter. */
function conferirOQueSePerde(coletor: ColetorDePendencias, entrada: EntradaDaAlteracaoCadastral): void {
  const { paisNac, deficiencia, dependentes, nmSoc } = entrada.trabalhador
  const naFicha = (campo: string) => localDaCorrecao.ficha(entrada.funcionarioId, campo)
  // Blocks here although conferirNascimento merely warns about the same blank: montarS2205 would
  // fill in BRASIL and overwrite a nationality declared elsewhere.
  if (!paisNac)
    coletor.impede(
      'pessoa.paisNac',
      'Diga a nacionalidade: em branco, a alteração faria a pessoa brasileira no governo.',
      naFicha('esocial.paisNac'),
    )
  // Each empty group adds its phrase and filter(Boolean) removes the false ones. A person with one
  // dependent but no disability or social name gets "sem deficiência, sem nome social".
  const perde = [
    !Object.values(deficiencia).includes(true) && 'sem deficiência',
    !dependentes.length && 'sem dependentes',
    !nmSoc && 'sem nome social',
  ].filter(Boolean)
  // A warning rather than a block, since these blanks may be the truth about the person.
  if (perde.length)
    coletor.atencao(
      'pessoa.oQueSePerde',
      `Esta alteração troca tudo o que o sistema anterior declarou: no governo, a pessoa fica ${perde.join(', ')}. Se não é assim, complete a ficha antes.`,
      naFicha('esocial.deficiencia'),
    )
}

/**
 * Runs the personal data checks with dtAlteracao as the reference day, so rules that start on a
 * date follow the day of the change and not today.
 */
export function montarS2205(entrada: EntradaDaAlteracaoCadastral, contexto: ContextoDaMontagem): ResultadoDaMontagem {
  const { funcionarioId, dtAlteracao, trabalhador } = entrada
  const coletor = new ColetorDePendencias(entrada)
  conferirContextoDaMontagem(contexto, coletor, 'trab')
  conferirDadosPessoais(coletor, trabalhador, funcionarioId, dtAlteracao)
  if (entrada.primeiraDaqui) conferirOQueSePerde(coletor, entrada)
  // The collector must be complete by this point, as its findings go in together with the callback
  // that writes the event. A blank paisNac is written as BRASIL, matching the warning already
  // given.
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

/**
 * Personal data is not part of this event, so conferirDadosPessoais is not run and the CPF has to
 * be checked here on its own. The contract goes through the same conferirContrato that the
 * admission relies on.
 */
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
