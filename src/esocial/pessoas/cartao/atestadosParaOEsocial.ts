/*
 * Prepares the medical certificates that go to the eSocial, each with its dates, reason code,
 * answers and a sentence saying why it must be sent. It keeps the leaves that come from absences,
 * reads their day records for the extra answers, and lets porQueVai choose the sentence.
 */
import { ACIDENTE } from '@/cadastro/esocial/codigosDeAfastamento'
import { diasEntre } from '@/data/calendario/dias'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO } from '@/folha/salario/diasDaEmpresa'
import { recaidaDeAuxilio, somaDaMesmaDoenca } from '../../afastamentos/afastamentoDasAusencias'
import { afastamentosDaPessoa, type RegistrosDaPessoa } from '../../afastamentos/afastamentosDaPessoa'

interface Atestado {
  grupoId: string
  de: string
  ate: string
  codMotAfast: string
}

function porQueVai(
  { grupoId, de, ate, codMotAfast }: Atestado,
  mesmaDoenca: boolean | null,
  pessoa: RegistrosDaPessoa,
) {
  // The tests run in order and the first match gives the sentence, so a long work accident is
  // explained as an accident, not by its length.
  if (codMotAfast === ACIDENTE)
    return 'Acidente ou doença do trabalho: vai com qualquer duração (manual do eSocial, S-2230, item 4.1).'
  if (diasEntre(de, ate)! >= DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO)
    return 'Mais de 15 dias (manual do eSocial, S-2230, item 5.1 "a").'
  // Reached only by certificates too short on their own; a series found here is explained by its
  // total.
  const serie = somaDaMesmaDoenca(grupoId, pessoa)
  if (serie)
    return `Mesma doença de outros atestados em 60 dias, somando ${serie.total} dias (item 5.1 "b"): todos da série vão.`
  return recaidaDeAuxilio(de, mesmaDoenca, pessoa.inss)
    ? 'Mesma doença de um auxílio-doença que terminou há menos de 60 dias (item 5.1 "c").'
    : 'O eSocial pede este afastamento.'
}

/** Do mais novo para o mais antigo. */
export const atestadosParaOEsocial = (pessoa: RegistrosDaPessoa) =>
  afastamentosDaPessoa(pessoa)
    .filter(({ entrada }) => entrada.origem === 'ausencia')
    .map(({ id: grupoId, entrada: { inicio, fim } }) => {
      const dias = pessoa.daPessoa.filter(dia => dia.grupoId?.trim() === grupoId)
      // Takes the first day with an explicit yes or no. False counts as an answer; null means that
      // no day has one.
      const mesmaDoenca = dias.find(dia => typeof dia.mesmaDoenca === 'boolean')?.mesmaDoenca ?? null
      const { dtIniAfast: de, codMotAfast, infoMesmoMtv, tpAcidTransito = null } = inicio
      // Without a reported end, the leave is measured as its first day alone.
      const atestado = { grupoId, de, ate: fim?.dtTermAfast ?? de, codMotAfast }
      return {
        ...atestado,
        rotulo: motivoDaAusencia(dias[0]?.motivo).rotulo,
        infoMesmoMtv: infoMesmoMtv ?? (mesmaDoenca === null ? null : mesmaDoenca ? 'S' : 'N'),
        tpAcidTransito,
        porque: porQueVai(atestado, mesmaDoenca, pessoa),
      }
    })
    .reverse()
