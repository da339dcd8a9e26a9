/*
 * Generates demonstration measurements for three contracts over the three previous months. Each
 * month is assembled and counted with the same functions the measuring code exports, then closed
 * and attested if nothing is pending, and finally paired with the automatic invoice of that month
 * when one exists. It reads clients, postos, schedules and invoices from the acervo, so the parts
 * named in depoisDe have to come first.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { type Dia, proximaCompetencia } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { CONTRATO_DE_EXEMPLO } from '../contratos/demonstracao'
import { idDaFaturaAutomatica } from '../contratos/faturamentoRecorrente'
import { diasCobradosNoMes, valorDoMesDoContrato } from '../contratos/valorDoMes'
import { mesesAtras, naManhaDe } from '../demonstracao/historia'
import type { Contrato, Fatura } from '../tipos'
import { apurarMedicao } from './apurarMedicao'
import { coberturaDosPostos, IMR_PADRAO } from './coberturaDosPostos'
import { fechamentoDaMedicao } from './faturaDaMedicao'
import { paraMontar, postosDaMedicao } from './montarMedicao'
import type { Medicao } from './tipos'

/**
 * Each id must exist among the generated contracts, since gerar looks them up with a non-null
 * assertion.
 */
const MEDIDOS = [CONTRATO_DE_EXEMPLO.semAutomatico, 'contrato-20', CONTRATO_DE_EXEMPLO.aMedir]

function medicoesDo(contrato: Contrato, hoje: Dia, acervo: Acervo) {
  const cliente = acervo<Cliente>('clientes').find(({ id }) => id === contrato.clienteId)
  const postos = acervo<Posto>('postos').filter(({ clienteId }) => clienteId === contrato.clienteId)
  const fichas = mapaPorId(acervo<Funcionario>('funcionarios'))
  // No punches are supplied, so the planned counts are what matters from apurarMedicao; covered
  // shifts are filled in further down.
  const dados = {
    postos,
    pontos: [],
    feriados: null,
    lotacoes: acervo<Lotacao>('escalas'),
    fichaDe: (id: string) => fichas.get(id),
  }

  function medir(haMeses: number): Medicao {
    const competencia = mesesAtras(hoje, haMeses)
    const montados = postosDaMedicao(
      contrato,
      postos,
      valorDoMesDoContrato(contrato, competencia).valorCentavos,
      competencia,
    )
    const cobrados = diasCobradosNoMes(contrato, competencia)
    const contados = apurarMedicao({ competencia, postos: montados }, { ...dados, cobrados }).postos
    // Os turnos cobertos contaram-se à mão: só na que falta faturar houve um descoberto.
    const descobertos = Number(haMeses === 1 && contrato.id === CONTRATO_DE_EXEMPLO.aMedir)
    // descobertos is 1 for last month of the aMedir contract and 0 otherwise. At 1, each posto
    // loses one covered shift and the indicator scores 2 of 10 points, which under the default IMR
    // is a 0.2% penalty.
    return {
      id: `medicao-${contrato.id}-${competencia}`,
      contratoId: contrato.id,
      competencia,
      status: 'Aberta',
      clienteId: contrato.clienteId,
      clienteNome: cliente?.nome ?? '',
      empresaId: contrato.empresaId,
      postos: contados.map(posto => ({ ...posto, turnosCobertos: posto.turnosPrevistos - descobertos })),
      montadaCom: paraMontar(contrato, competencia),
      indicadores: [{ id: 'uniforme', nome: 'Uniforme e crachá', pontosMaximos: 10, pontosObtidos: 2 * descobertos }],
      imr: IMR_PADRAO,
    }
  }

  function fechar(medicao: Medicao): Medicao {
    // A posto with a value but no planned shifts leaves the measurement open, without closing data
    // or attestation.
    if (coberturaDosPostos(medicao).pendencias.length) return medicao
    // A measurement of 2024-05 is closed on the morning of 2024-06-01.
    const em = naManhaDe(`${proximaCompetencia(medicao.competencia)}-01`)
    const sorteio = criarSorteio(medicao.id)
    // Forty hexadecimal digits, the shape TOKEN_DO_ATESTO expects, drawn from a generator seeded
    // with the measurement id.
    const token = Array.from({ length: 40 }, () => sorteio.inteiro(0, 15).toString(16)).join('')
    // The closing data is spread after the measurement, so its fields replace those of the open
    // one.
    return {
      ...medicao,
      ...fechamentoDaMedicao(medicao, { contrato, cliente }, em),
      atesto: { token, enviadoEm: em, atestadoEm: em },
    }
  }

  const faturas = mapaPorId(acervo<Fatura>('faturas'))
  return [1, 2, 3].flatMap(haMeses => {
    const fatura = faturas.get(idDaFaturaAutomatica(contrato.id, mesesAtras(hoje, haMeses)))
    const medicao = fechar(medir(haMeses))
    if (!fatura) return [documento('medicoes', medicao)]
    // When the amounts differ the month is left out entirely, so no invoice is linked to a
    // measurement with another total. A measurement left open has no valores and is dropped here
    // too.
    if (fatura.valorCentavos !== medicao.valores?.liquidoCentavos) return []
    // The link is written on both sides, and the invoice document carries just its id and the
    // fields that change.
    return [
      documento('medicoes', { ...medicao, status: 'Faturada', faturaGeradaId: fatura.id }),
      documento('faturas', { id: fatura.id, medicaoId: medicao.id, origem: 'medicao' }),
    ]
  })
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas/lotar', 'faturamento'],
  gerar(hoje, acervo) {
    const contratos = mapaPorId(acervo<Contrato>('contratos'))
    return MEDIDOS.flatMap(id => medicoesDo(contratos.get(id)!, hoje, acervo))
  },
}
