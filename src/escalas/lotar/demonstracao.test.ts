import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ESCALA_ESPECIAL } from '../jornada/familiaDaEscala'
import type { Lotacao, LoteDeEscala, Posto } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { alertasDasEscalas } from './alertas'
import { montarCadastros } from './cadastros'
import { linhasDeEscala } from './listaDeEscalas'
import { planoDeDesfazerLote } from './planoDeDesfazer'

const HOJE = '2027-03-01'
const documentos = await demonstracaoDe(HOJE)

function ler<T extends { id: string }>(procurada: string): T[] {
  const porId = new Map<string, object>()
  for (const { colecao, id, dados } of documentos)
    if (colecao === procurada) porId.set(id, { ...porId.get(id), ...dados, id })
  return [...porId.values()] as T[]
}

function titulos(escalas: Lotacao[], postos: Posto[], pessoas: Funcionario[], semDono: number): string[] {
  const cadastros = montarCadastros({ escalas, pessoas, postos, clientes: [] })
  const expedientes = expedientesDosPostos({ postos, config: null })
  const linhas = linhasDeEscala(escalas, cadastros, HOJE, expedientes)
  const alertas = alertasDasEscalas({ linhas, cadastros, expedientes, hoje: HOJE, podeZerar: true, semDono })
  return alertas.map(({ titulo }) => titulo)
}

test('as escalas de exemplo não têm nada a corrigir, e cada engano traz o seu alerta', () => {
  const [escalas, postos, pessoas] = [ler<Lotacao>('escalas'), ler<Posto>('postos'), ler<Funcionario>('funcionarios')]
  expect(titulos(escalas, postos, pessoas, 0)).toEqual([])

  const equipeDe = (posto: string) => escalas.filter(l => l.postoNome === posto && l.status === 'Ativo')
  const [brigada] = equipeDe('Brigada da Torre')
  const [portao] = equipeDe('Portão dos Alunos')
  const errar = (posto: string, engano: Partial<Lotacao>) => Object.assign(equipeDe(posto)[1]!, engano)
  errar('Catracas', { diaBase: '' })
  errar('Lobby', { tipoJornada: ESCALA_ESPECIAL, diasFolga: [] })
  errar('Guarita de Caminhões', { horaEntrada: '07:00', horaSaida: '07:00' })
  errar('Brigada da Torre', { diaBase: brigada!.diaBase })
  errar('Portão dos Alunos', { diaBase: portao!.diaBase })
  errar('Arquibancadas', { status: 'Inativo' })
  const previstosDe = (nome: string) => postos.find(posto => posto.nome === nome)!
  previstosDe('Horto').previstos = []
  previstosDe('Atendimento ao Público').previstos![0]!.funcao = 'Atendente'
  const { funcionarioId } = equipeDe('Garagem')[0]!
  pessoas.find(({ id }) => id === funcionarioId)!.status = 'Afastado'
  expect(new Set(titulos(escalas, postos, pessoas, 4)).size).toBe(11)
})

test('o último lote desfaz-se inteiro', () => {
  const cadastros = montarCadastros({
    escalas: ler('escalas'),
    pessoas: ler('funcionarios'),
    postos: ler('postos'),
    clientes: [],
  })
  expect(planoDeDesfazerLote(ler<LoteDeEscala>('escalas_lotes')[0]!, cadastros, HOJE).restaurar).toHaveLength(4)
})
