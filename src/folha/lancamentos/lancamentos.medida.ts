/*
 * Measures how the time to check a spreadsheet grows with the number of people, giving each person
 * one overtime line. The sheet, people and context are built outside the returned function, which
 * holds only the repeated reading.
 */
import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { Funcionario } from '@/cadastro/tipos'
import type { ContextoDoLote } from './lancamentoDaLinha'
import { lerPlanilhaDeLancamentos } from './lote/lerPlanilhaDeLancamentos'

export const medir: Medir = () =>
  medirCrescimento('conferir uma planilha com um lançamento para cada pessoa', acervo => {
    // The id doubles as the registration number, so the first column of each line finds its
    // person.
    const pessoas = acervo<Funcionario>('funcionarios').map(({ id, nome }) => ({ id, nome, matricula: id }))
    const planilha = [
      ['Matrícula', 'Tipo', 'Horas', 'Motivo'],
      ...pessoas.map(({ id }) => [id, 'Hora extra', '3:30', 'Mutirão']),
    ]
    const contexto: ContextoDoLote = {
      competencia: DIA_DAS_MEDIDAS.slice(0, 7),
      quem: { nome: 'DP', uid: 'dp' },
      agoraISO: '',
      // No month is closed, so no line is turned away for that reason before the rest of the work.
      mesFechado: () => false,
      podeAfastamento: false,
      // With no company rubrics on offer, 'Hora extra' has to be recognised as a general type.
      rubricas: () => [],
      existentes: acervo('lancamentos_previa'),
    }
    // Uma vez só, com 500 pessoas, são 2 ms em que nunca cai uma coleta de lixo.
    return () => {
      for (let vez = 0; vez < 10; vez++) lerPlanilhaDeLancamentos(planilha, pessoas, contexto)
    }
  })
