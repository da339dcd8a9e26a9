/*
 * Checks a complete admission entry and assembles the S-2200 from it. `montarS2200` leaves early
 * when there is no contract or the person is not an employee; otherwise it runs the checks one
 * after another on a shared collector, so a single attempt shows every problem they find. The
 * event itself has two halves, worker and vínculo, built by group functions that take for granted
 * what the checks established. Each finding carries the record field where it is to be corrected.
 */
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { cnpjValido, raizDaInscricao } from '@/data/texto/documento'
import { dataDoCampo, simOuNao } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem, semEntrada } from '../montagem/resultado'
import { type ElementoXml, elementoXml } from '../montagem/xml'
import {
  type CategoriaDoTrabalhador,
  categoriaDoTrabalhador,
  FGTS_PARA_TODOS_DESDE,
  PRAZO_DETERMINADO,
} from './categoria'
import { conferirContrato } from './conferirContrato'
import { BRASIL, conferirDadosPessoais } from './dadosPessoais'
import { ADMISSOES_POR_TRANSFERENCIA, type EntradaDaAdmissao, type SucessaoDaEntrada } from './entradaDaAdmissao'
import { filhosDaPessoa } from './gruposDaPessoa'
import { filhosDoRegime, grupoDoAprendiz, grupoDoContrato } from './gruposDoContrato'
import { elementoDeTexto } from './textoLivre'

/**
 * The key names the finding and the field says where in the record to correct it. They differ on
 * purpose: several keys can lead to the same field.
 */
type Impede = (chave: string, campo: string, frase: string) => void

/**
 * Returns the middle of a sentence: the caller puts "Esta pessoa" before it and a full stop after
 * it, which is why the final dot of `motivo` is removed.
 */
function porQueNaoEAdmitida({ vai, motivo = '' }: CategoriaDoTrabalhador): string {
  if (vai === 'contribuinte_individual')
    return 'é prestador (freelancer/diarista): não é empregado e NUNCA vai ao eSocial como admissão — só a remuneração, se o contador decidir'
  return vai === 'sem_vinculo' ? 'é estagiário: vai pelo S-2300, não pelo S-2200' : motivo.replace(/\.$/, '')
}

/**
 * Compares the contract as it arrived with the classification recomputed from the vínculo. An
 * empty `tpContr` is not accused here, only one that contradicts the classification.
 */
function conferirCategoria({ contrato }: EntradaDaAdmissao, enq: CategoriaDoTrabalhador, impede: Impede): void {
  if (contrato.codCateg !== enq.categoria)
    impede(
      'contrato.categoria',
      'esocial.categoria',
      `A categoria do contrato (${contrato.codCateg}) não bate com o vínculo da ficha (${enq.categoria}).`,
    )
  if (contrato.tpContr && contrato.tpContr !== enq.tpContr)
    impede(
      'contrato.tpContr',
      'vinculo',
      enq.tpContr === PRAZO_DETERMINADO
        ? 'O vínculo da ficha é de prazo determinado (experiência ou aprendiz): falta a data de término do contrato.'
        : 'O vínculo da ficha é por prazo indeterminado, mas o contrato veio como a termo.',
    )
}

/**
 * Does nothing for an ordinary admission. All its findings point to the same transfer block of the
 * record, and each field yields at most one, because the second test of a CNPJ or a day runs only
 * when the first has passed.
 */
function conferirSucessao({ sucessao, contrato, cnpjEmpregador }: EntradaDaAdmissao, impede: Impede): void {
  if (!sucessao) return
  const acusar = (chave: string, frase: string) => impede(`transferencia.${chave}`, 'esocial.transferencia', frase)
  const { tpAdmissao, cnpjAnterior, matricAnt, dtTransf } = sucessao
  if (!ADMISSOES_POR_TRANSFERENCIA.includes(tpAdmissao))
    acusar('tipo', 'O tipo da transferência não existe no eSocial.')
  // The root is compared only once the CNPJ is valid. Two establishments with the same root are
  // one employer, so moving between them is no transfer.
  if (!cnpjValido(cnpjAnterior)) acusar('cnpj', 'O CNPJ da empresa de onde a pessoa veio não é válido.')
  else if (raizDaInscricao(1, cnpjAnterior) === raizDaInscricao(1, cnpjEmpregador))
    acusar('cnpj', 'A empresa de onde a pessoa veio tem a mesma raiz de CNPJ: para o governo não há transferência.')
  // The former matrícula may be missing only when `cadIni` is 'S'.
  if (!matricAnt && contrato.cadIni !== 'S')
    acusar('matricula', 'Diga a matrícula que a pessoa tinha na empresa de onde veio.')
  // The transfer must fall strictly after the original admission: with `dtAdm` 2020-05-04, a
  // transfer on 2020-05-04 is refused and one on 2020-05-05 passes.
  if (!ehDiaIso(dtTransf)) acusar('dia', 'Diga o dia da transferência.')
  else if (dtTransf <= contrato.dtAdm)
    acusar('dia', 'O dia da transferência tem de ser depois da admissão original (a da ficha).')
}

/**
 * The company must already exist on the day the person began working for it: the transfer day for
 * those who came by transfer, the admission day for the others. An original admission older than
 * the company is therefore fine in a transfer.
 */
function conferirAbertura({ sucessao, contrato, aberturaDoEmpregador }: EntradaDaAdmissao, impede: Impede): void {
  const dia = sucessao ? sucessao.dtTransf : contrato.dtAdm
  // Stays silent if either day is missing or malformed, since there is nothing to compare. The
  // opening day itself is accepted: opened on 2024-03-01, it blocks 2024-02-29 and lets 2024-03-01
  // through.
  if (!ehDiaIso(aberturaDoEmpregador) || !ehDiaIso(dia) || dia >= aberturaDoEmpregador) return
  const anterior = `(${diaBr(dia)}) é anterior à abertura do CNPJ desta empresa (${diaBr(aberturaDoEmpregador)})`
  if (sucessao)
    impede(
      'transferencia.antesDaAbertura',
      'esocial.transferencia',
      `O dia da transferência ${anterior}: o governo recusa. A transferência é o dia em que a pessoa passou a trabalhar para ESTA empresa — confira na ficha e na ficha da empresa.`,
    )
  else
    impede(
      'contrato.antesDaAbertura',
      'esocial.transferencia',
      `A admissão ${anterior}: o governo recusaria (erro 197). Se a pessoa veio de outra empresa do grupo sem rescisão, é TRANSFERÊNCIA: deixe a admissão original e marque, nos Dados do eSocial da ficha, "Veio transferido de outra empresa, sem rescisão?". Se não veio, a data de admissão da ficha está errada.`,
    )
}

function conferirDatas({ contrato, trabalhador }: EntradaDaAdmissao, impede: Impede): void {
  const { dtAdm, dtOpcFGTS } = contrato
  // The comparisons below are between texts and hold only for ISO days, so an invalid admission
  // day ends these checks.
  if (!ehDiaIso(dtAdm)) return
  if (ehDiaIso(trabalhador?.dtNascto) && dtAdm <= trabalhador.dtNascto)
    impede('contrato.dtAdm', 'admissao', 'A admissão tem de ser depois do nascimento.')
  // `grupoDoVinculo` uses the same cut-off to write the FGTS group, whose date this check
  // guarantees. Change both conditions together.
  if (dtAdm < FGTS_PARA_TODOS_DESDE && !ehDiaIso(dtOpcFGTS))
    impede('contrato.fgts', 'esocial.dtOpcFGTS', 'Admissão anterior a 05/10/1988: falta o dia da opção pelo FGTS.')
}

const grupoDaSucessao = ({ cnpjAnterior, matricAnt, dtTransf, observacao }: SucessaoDaEntrada): ElementoXml =>
  elementoXml('sucessaoVinc', [
    elementoXml('tpInsc', '1'),
    elementoXml('nrInsc', cnpjAnterior),
    elementoDeTexto('matricAnt', matricAnt, 30),
    elementoXml('dtTransf', dataDoCampo(dtTransf, 'dtTransf')),
    elementoDeTexto('observacao', observacao, 255),
  ])

/**
 * Without a transfer `tpAdmissao` is '1' and no `sucessaoVinc` is written, so both follow from the
 * same null. `cadIni` becomes yes only for exactly 'S'. `dtAdm` keeps the original admission even
 * in a transfer; the day of arrival travels in `dtTransf`.
 */
const grupoDoVinculo = ({ contrato, sucessao }: EntradaDaAdmissao): ElementoXml =>
  elementoXml('vinculo', [
    elementoXml('matricula', contrato.matricula),
    elementoXml('tpRegTrab', '1'),
    elementoXml('tpRegPrev', '1'),
    elementoXml('cadIni', simOuNao(contrato.cadIni === 'S')),
    elementoXml('infoRegimeTrab', [
      elementoXml('infoCeletista', [
        elementoXml('dtAdm', dataDoCampo(contrato.dtAdm, 'dtAdm')),
        elementoXml('tpAdmissao', sucessao?.tpAdmissao ?? '1'),
        elementoXml('indAdmissao', '1'),
        ...filhosDoRegime(contrato),
        contrato.dtAdm < FGTS_PARA_TODOS_DESDE
          ? elementoXml('FGTS', [elementoXml('dtOpcFGTS', dataDoCampo(contrato.dtOpcFGTS, 'dtOpcFGTS'))])
          : null,
        grupoDoAprendiz(contrato),
      ]),
    ]),
    grupoDoContrato(contrato, simOuNao(contrato.clauAssec)),
    sucessao && grupoDaSucessao(sucessao),
  ])

/**
 * A blank country of birth or nationality is written as Brazil, each on its own: a person with
 * only `paisNascto` filled still gets Brazil as `paisNac`.
 */
function grupoDoTrabalhador({ trabalhador }: EntradaDaAdmissao): ElementoXml {
  const nascimento = elementoXml('nascimento', [
    elementoXml('dtNascto', dataDoCampo(trabalhador.dtNascto, 'dtNascto')),
    elementoXml('paisNascto', trabalhador.paisNascto || BRASIL),
    elementoXml('paisNac', trabalhador.paisNac || BRASIL),
  ])
  return elementoXml('trabalhador', [
    elementoXml('cpfTrab', trabalhador.cpf),
    ...filhosDaPessoa(trabalhador, nascimento),
  ])
}

/**
 * Accepts a missing entry so that the caller receives a result with findings instead of an
 * exception. The order matters: the contract must exist before the classification, and the
 * classification must say "employee" before the checks that presume one.
 */
export function montarS2200(
  entrada: EntradaDaAdmissao | null | undefined,
  contexto: ContextoDaMontagem,
): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias(entrada ?? {})
  conferirContextoDaMontagem(contexto, coletor, 'trab_admissao')
  if (!entrada?.contrato)
    return semEntrada(
      coletor,
      's2200.entrada',
      'Os dados da admissão não chegaram ao montador.',
      localDaCorrecao.central(),
    )
  const { funcionarioId, vinculo, contrato } = entrada
  const naFicha = (campo: string) => localDaCorrecao.ficha(funcionarioId, campo)
  const impede: Impede = (chave, campo, frase) => coletor.impede(chave, frase, naFicha(campo))
  const esocial = { categoria: contrato.codCateg }
  // The classification is made again from the entry, not taken from the record.
  // `freelancerPelaLotacao` has to come along because the postings and the record's hours that
  // revealed a freelancer are not in the entry.
  const enq = categoriaDoTrabalhador({ vinculo, esocial }, entrada.freelancerPelaLotacao)
  // Stops here because the remaining checks ask for an employee's data; for an intern or a
  // freelancer they would only bury the real reason.
  if (enq.vai !== 'empregado')
    return semEntrada(coletor, 'pessoa.vinculo', `Esta pessoa ${porQueNaoEAdmitida(enq)}.`, naFicha('vinculo'))
  if (enq.aviso) coletor.atencao('pessoa.vinculo.aviso', `Vínculo: ${enq.aviso}.`, naFicha('vinculo'))
  conferirCategoria(entrada, enq, impede)
  // Blocks only in production; in other environments a person already admitted through another
  // system can still be assembled.
  if (entrada.admissaoNoGoverno && contexto?.ambiente === 'producao')
    impede(
      'pessoa.jaNoGoverno',
      'esocial',
      'A admissão desta pessoa já foi enviada por outro sistema (migração): não se manda de novo.',
    )
  conferirSucessao(entrada, impede)
  conferirAbertura(entrada, impede)
  // With no valid admission day the far future stands in, so a rule that starts on a given date
  // counts as already in force. The missing date is not forgiven by this, only kept from relaxing
  // the other checks.
  const dia = ehDiaIso(contrato.dtAdm) ? contrato.dtAdm : '9999-12-31'
  // De quem vem transferido, o governo cobra os dados pessoais pela regra do dia da transferência.
  const chegada = [entrada.sucessao?.dtTransf].find(ehDiaIso) ?? dia
  // Personal data and contract are judged by different days: admitted on 2015-03-02 and
  // transferred on 2026-02-01, the person is checked by the 2026 day and the contract by the 2015
  // one. Without a valid transfer day both use `dia`.
  conferirDadosPessoais(coletor, entrada.trabalhador, funcionarioId, chegada)
  conferirDatas(entrada, impede)
  conferirContrato(coletor, contrato, funcionarioId, dia)
  // The groups are built inside the function, not beforehand, because they convert dates and
  // amounts that may still be invalid while there are findings in the collector.
  return montarComPendencias(coletor, () =>
    escreverEvento(contexto, { raiz: 'evtAdmissao', especie: 'trab_admissao' }, [
      grupoDoTrabalhador(entrada),
      grupoDoVinculo(entrada),
    ]),
  )
}
