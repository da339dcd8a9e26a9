/*
 * Checks a contract entry before it becomes an event and records each problem in the collector
 * with the ficha field where it is corrected. conferirContrato runs the general checks itself and
 * passes the fixed term, the apprentice and the working hours to narrower functions. Nothing is
 * thrown or returned, so one pass can report several problems at once.
 */
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { cnpjValido, cpfValido } from '@/data/texto/documento'
import { localDaCorrecao } from '../montagem/local'
import { limparTexto, MATRICULA, textoDoCampoDoEvento } from '../montagem/textoDoCampo'
import { APRENDIZ, PRAZO_DETERMINADO } from './categoria'
import type { ContratoDaEntrada } from './contrato'
import { conferirJornada } from './jornada'

/**
 * The caller gives a short key and a field name; conferirContrato adds the "contrato." prefix and
 * the person's location.
 */
type Impede = (chave: string, campo: string, frase: string) => void

const APRENDIZAGEM_DETALHADA_DESDE = '2024-01-22'

/**
 * Expects a contract whose category is already APRENDIZ. Several of its messages share the key
 * 'aprendiz' because they are corrected in the same place.
 */
function conferirAprendiz({ aprendiz, tpContr }: ContratoDaEntrada, dia: Dia, impede: Impede): void {
  const acusar = (frase: string) => impede('aprendiz', 'esocial.aprendiz', frase)
  const { indAprend, cnpjEntQual, cnpjPrat, tpInsc, nrInsc } = aprendiz ?? {}
  if (tpContr !== PRAZO_DETERMINADO)
    impede('aprendiz.prazo', 'vinculo', 'O contrato de aprendiz é por prazo determinado: marque o vínculo na ficha.')
  // The day compared is that of the event, so an event dated 2024-01-21 passes without this answer
  // and one dated 2024-01-22 does not.
  if (!indAprend && dia >= APRENDIZAGEM_DETALHADA_DESDE)
    acusar('Falta dizer se o aprendiz foi contratado pela empresa ou por uma entidade.')
  if (indAprend === '1' && !cnpjValido(cnpjEntQual))
    acusar('Falta o CNPJ válido da entidade qualificadora do aprendiz.')
  // tpInsc '2' means the number is checked as a CPF; any other value, including a blank one, has
  // it checked as a CNPJ.
  if (indAprend === '2' && !(tpInsc === '2' ? cpfValido(nrInsc) : cnpjValido(nrInsc)))
    acusar('Falta a inscrição válida de quem cumpre a cota com este aprendiz.')
  // Optional: it is checked only when filled in.
  if (cnpjPrat && !cnpjValido(cnpjPrat)) acusar('O CNPJ do local das atividades práticas do aprendiz não é válido.')
}

function conferirPrazo({ tpContr, dtTerm, dtAdm, codCateg }: ContratoDaEntrada, impede: Impede): void {
  // A contract without a fixed term has no end date to check.
  if (tpContr !== PRAZO_DETERMINADO) return
  // The field to correct depends on where fimDoPrazo gets the date: typed in for an apprentice,
  // counted from the trial days for the others.
  const [campo, falta] =
    codCateg === APRENDIZ
      ? ['esocial.aprendiz', 'Falta o dia em que termina o contrato de aprendizagem.']
      : ['experienciaDias', 'Faltam os dias do contrato de experiência: deles sai a data de término.']
  // An end on the admission day itself is accepted, which is what a one-day term produces.
  if (!dtTerm) impede('dtTerm', campo, falta)
  else if (dtTerm < dtAdm) impede('dtTerm', campo, 'O término do contrato vem antes da admissão.')
}

export function conferirMatricula(coletor: ColetorDePendencias, matricula: unknown, funcionarioId: string): void {
  const onde = localDaCorrecao.ficha(funcionarioId, 'matricula')
  textoDoCampoDoEvento(coletor, matricula, { ...MATRICULA, onde })
}

/** O que a admissão e a mudança de contrato pedem por igual. */
export function conferirContrato(
  coletor: ColetorDePendencias,
  contrato: ContratoDaEntrada,
  funcionarioId: string,
  dia: Dia,
): void {
  const impede: Impede = (chave, campo, frase) =>
    coletor.impede(`contrato.${chave}`, frase, localDaCorrecao.ficha(funcionarioId, campo))
  const { dtAdm, nmCargo, cboCargo, salarioCentavos, cnpjSindCategProf } = contrato
  conferirMatricula(coletor, contrato.matricula, funcionarioId)
  if (!ehDiaIso(dtAdm))
    impede('dtAdm', 'admissao', dtAdm ? `A admissão não é um dia válido ("${dtAdm}").` : 'Sem data de admissão.')
  // The CBO is looked up by the name of the role, so it is asked for only once there is a role.
  if (!limparTexto(nmCargo)) impede('cargo', 'cargo', 'Sem cargo.')
  else if (cboCargo?.length !== 6)
    impede('cbo', 'cargo', `Falta o CBO (6 dígitos) do cargo "${nmCargo}", em Cargos, Setores & Grupos.`)
  // Covers null, zero and negative amounts alike.
  if (!salarioCentavos || salarioCentavos < 0) impede('salario', 'salario', 'Sem salário cadastrado.')
  // The value has already gone through its fallbacks in contratoDaEntrada (régua, ficha, company
  // default), so a blank here means that none of them had one.
  if (!cnpjValido(cnpjSindCategProf))
    impede(
      'sindicato',
      'esocial.cnpjSindCategProf',
      cnpjSindCategProf
        ? 'O CNPJ do sindicato da categoria não é válido.'
        : 'Falta o CNPJ do sindicato da categoria — na ficha da pessoa, ou o padrão na ficha da empresa.',
    )
  conferirPrazo(contrato, impede)
  // conferirPrazo has already dealt with the apprentice's end date; this adds what is specific to
  // apprenticeship.
  if (contrato.codCateg === APRENDIZ) conferirAprendiz(contrato, dia, impede)
  conferirJornada(coletor, contrato.horario, funcionarioId, dia)
}
