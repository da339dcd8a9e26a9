/*
 * Turns what the cadastro holds on one person into the leaves that eSocial must hear about.
 * afastamentosDaPessoa gathers the ids of certificates, zeroed rosters and vacations and passes
 * them to afastamentoDoRegistro, which picks a builder by origin and then cuts the result at the
 * eve of the person's exit. A builder answers with an `entrada`, or with a `motivo` saying why
 * there is none. The sources can cover the same days, so a certificate gives way to a zeroed
 * roster with the same code, and a vacation stops before a licence that falls on it.
 */
import type { Ferias } from '@/afastamentos/tipos'
import {
  codigoDeAfastamentoDaEscalaZerada,
  codigoDeAfastamentoDoMotivo,
  SEM_REMUNERACAO,
} from '@/cadastro/esocial/codigosDeAfastamento'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { afastamentoPeloInss, MOTIVOS_DE_ZERAR, normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import { licencaNasFerias } from '@/folha/ferias/licencaNasFerias'
import { fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import { vesperaDaSaida } from '../pessoas/desligamento/desligamento'
import {
  type AfastamentoOuMotivo,
  afastamentoDasAusencias,
  SO_DIAS_DE_FERIAS,
  VAI_PELA_ESCALA_ZERADA,
} from './afastamentoDasAusencias'
import {
  type AfastamentoComInicio,
  afastamentoDasFerias,
  entradaDoAfastamento,
  type InicioDoAfastamento,
  type OrigemDoAfastamento,
} from './entradaDoAfastamento'

/** O que o cadastro tem de uma pessoa. */
export interface RegistrosDaPessoa {
  ficha: Funcionario
  empresaId: string
  daPessoa: readonly Ausencia[]
  inss: readonly PeriodoZerado[]
  ferias?: readonly Ferias[]
}

/**
 * fatosDeAfastamento gets absences, zeroed periods and vacations together, since one can change
 * the other's dates; the filter then keeps the facts that came from a zeroed roster.
 */
const fatosZerados = ({ daPessoa, inss, ferias }: RegistrosDaPessoa) =>
  fatosDeAfastamento({ ausencias: daPessoa, periodos: inss, ferias }).filter(({ origem }) => origem === 'escala_zerada')

function doAtestado(grupoId: string, registros: RegistrosDaPessoa): AfastamentoOuMotivo {
  const { ficha, empresaId, daPessoa } = registros
  // The stored group id is trimmed and the one received is not, so callers must pass it already
  // trimmed, as afastamentosDaPessoa does.
  const dias = daPessoa.filter(ausencia => ausencia.grupoId?.trim() === grupoId)
  const afastamento = afastamentoDasAusencias(dias, ficha, empresaId, registros)
  if (!afastamento.entrada) return afastamento
  const { dtIniAfast: dia, codMotAfast } = afastamento.entrada.inicio
  // The certificate yields only if its first day falls inside a zeroed-roster fact with the same
  // code; with another code it stands. A fact without `fim` is still open, and `?? dia` makes it
  // reach the day being tested.
  return fatosZerados(registros).some(
    fato => fato.codMotAfast === codMotAfast && fato.inicio <= dia && dia <= (fato.fim ?? dia),
  )
    ? { motivo: VAI_PELA_ESCALA_ZERADA }
    : afastamento
}

function daEscalaZerada(id: string, registros: RegistrosDaPessoa): AfastamentoOuMotivo {
  const periodo = registros.inss.find(zerado => zerado.id === id)
  const datas = normalizarPeriodo(periodo)
  const codMotAfast = codigoDeAfastamentoDaEscalaZerada(periodo?.motivo)
  if (!periodo?.motivo || !datas) return { motivo: 'Esta escala zerada foi cancelada, ou não é desta pessoa.' }
  if (!codMotAfast) return { motivo: 'O motivo desta escala zerada não é afastamento no eSocial.' }
  const fato = fatosZerados(registros).find(({ chave }) => chave === id)
  // An INSS motive that left no fact has nothing to report. Other motives go on without a fact and
  // use the dates of the period itself.
  if (!fato && afastamentoPeloInss(periodo.motivo)) return { motivo: SO_DIAS_DE_FERIAS }
  // The fact may move the start, but the end sent below is the one of the normalised period.
  const inicio: InicioDoAfastamento = { dtIniAfast: fato?.inicio ?? datas.inicio, codMotAfast }
  if (fato?.mesmaDoenca || fato?.somaCom) inicio.infoMesmoMtv = 'S'
  if (codMotAfast === SEM_REMUNERACAO) inicio.observacao = periodo.observacao || MOTIVOS_DE_ZERAR[periodo.motivo]
  return { entrada: entradaDoAfastamento(registros.ficha, registros.empresaId, 'escala_zerada', inicio, datas.fim) }
}

function dasFerias(id: string, { ferias = [], inss, ficha, empresaId }: RegistrosDaPessoa): AfastamentoOuMotivo {
  const achadas = ferias.find(umas => umas.id === id && umas.status !== 'Cancelada')
  if (!achadas) return { motivo: 'Estas férias foram canceladas, ou não são desta pessoa.' }
  const { inicio: de, fim } = achadas
  // O governo não aceita a licença por cima delas.
  const licenca = licencaNasFerias({ de, ate: fim }, inss)
  // The vacation ends the day before the licence: with a vacation from 2024-03-01 to 2024-03-30
  // and a licence starting on 2024-03-15, `ate` is 2024-03-14.
  const ate = licenca ? somarDias(licenca.inicio, -1) : fim
  return { entrada: afastamentoDasFerias({ ...achadas, fim: ate }, ficha, empresaId) }
}

export type OrigemNoCadastro = Exclude<OrigemDoAfastamento, 'central'>

const POR_ORIGEM = { ausencia: doAtestado, escala_zerada: daEscalaZerada, ferias: dasFerias }

/** O atestado e a escala zerada ficam como são: é só o governo que quer de volta, na véspera, quem sai. */
function ateASaida(entrada: AfastamentoComInicio, ficha: Funcionario): AfastamentoComInicio {
  const vespera = vesperaDaSaida(ficha)
  // ISO days compare correctly as text, and '9999' sorts after all of them, so an open leave
  // counts as going past the eve. With the eve on 2024-05-09, an open leave from 2024-05-01 ends
  // on 2024-05-09; one starting on 2024-05-10 is left as it is.
  const passaDela = vespera && entrada.inicio.dtIniAfast <= vespera && (entrada.fim?.dtTermAfast ?? '9999') > vespera
  return passaDela ? { ...entrada, fim: { dtTermAfast: vespera } } : entrada
}

export function afastamentoDoRegistro(
  origem: OrigemNoCadastro,
  id: string,
  registros: RegistrosDaPessoa,
): AfastamentoOuMotivo {
  // A refusal has no `entrada` and goes back untouched, so the caller still gets its `motivo`.
  const afastamento = POR_ORIGEM[origem](id, registros)
  return afastamento.entrada ? { entrada: ateASaida(afastamento.entrada, registros.ficha) } : afastamento
}

export interface AfastamentoDevido {
  /** O do grupo do atestado, o da escala zerada ou o das férias. */
  id: string
  entrada: AfastamentoComInicio
}

/** Cabe uma série inteira da mesma doença. O que acabou antes disso pode ter ido por outro meio: alguém o pede. */
export const DIAS_PARA_TRAS = 90

/** Tudo o que os registros da pessoa devem ao governo, do mais antigo para o mais novo. */
export function afastamentosDaPessoa(registros: RegistrosDaPessoa): AfastamentoDevido[] {
  const { daPessoa, inss, ferias = [] } = registros
  // One day with a motive that has a code is enough to bring its group in; doAtestado then reads
  // all the days of that group. The ids repeat here, once per day, and the Set below reduces them
  // to one.
  const grupos = daPessoa.filter(({ motivo }) => codigoDeAfastamentoDoMotivo(motivo)).map(dia => dia.grupoId?.trim())
  const devidos = (origem: OrigemNoCadastro, ids: readonly (string | undefined)[]) =>
    [...new Set(ids)].flatMap(id => {
      // Blank ids and refused records drop out without a word; whoever needs the reason calls
      // afastamentoDoRegistro directly.
      const entrada = id && afastamentoDoRegistro(origem, id, registros).entrada
      return id && entrada ? { id, entrada } : []
    })
  return [
    ...devidos('ausencia', grupos),
    ...devidos(
      'escala_zerada',
      inss.map(({ id }) => id),
    ),
    ...devidos(
      'ferias',
      ferias.map(({ id }) => id),
    ),
  ].sort((a, b) => a.entrada.inicio.dtIniAfast.localeCompare(b.entrada.inicio.dtIniAfast))
}
