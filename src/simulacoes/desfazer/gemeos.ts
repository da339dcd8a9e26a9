import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { afterAll } from 'vitest'
import { registrosDoBemNovo } from '@/almoxarifado/cadastrar/bem/cadastrarBens'
import { gravarDeTeste } from '@/almoxarifado/servidor/paraTestes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { cnpjDeExemplo, cpfDeExemplo } from '@/data/demonstracao/numeros'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { emitirFaturasEmLotes } from '@/faturamento/emitir/emitirFaturas'
import type { Contrato } from '@/faturamento/tipos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { saltarPara, type Vida } from '../paraTestes'

/*
 * Uma empresa pequena, muitas vezes igual: cada gêmeo tem empresa, cliente, contrato, postos, gente, dinheiro, material e carro só seus. O
 * que se faz num deles compara-se com outro a quem nada aconteceu.
 */

export const MES = '2026-11'
export const [COMECA, ONTEM, HOJE, AMANHA] = [`${MES}-02`, `${MES}-09`, `${MES}-10`, `${MES}-11`]
/** Até aqui a escala já se publicou. */
const PUBLICADA_ATE = `${MES}-20`

export const MOTIVO = 'Foi engano, desculpe'

/** Todos os ids de um gêmeo trazem a marca dele. */
const marcaDe = (n: number) => `q${String(n).padStart(4, '0')}q`
export const MARCA = /q\d{4}q/

const gemeoDe = (marca: string) => ({
  marca,
  empresa: `empresa-${marca}`,
  cliente: `cliente-${marca}`,
  contrato: `contrato-${marca}`,
  /** De segunda a sexta: Ana na portaria, Bia na garagem. */
  portaria: `portaria-${marca}`,
  garagem: `garagem-${marca}`,
  ana: `ana-${marca}`,
  bia: `bia-${marca}`,
  /** Um dia Rui, o outro Eva. */
  doca: `doca-${marca}`,
  rui: `rui-${marca}`,
  eva: `eva-${marca}`,
  banco: `banco-${marca}`,
  outroBanco: `outro-banco-${marca}`,
  conta: `conta-${marca}`,
  camisa: `camisa-${marca}`,
  chave: `chave-${marca}`,
  carro: `carro-${marca}`,
})
export type Gemeo = ReturnType<typeof gemeoDe>

export interface Ato {
  /** O que já tem de ter acontecido: acontece também ao gêmeo com que se compara. */
  antes?: (gemeo: Gemeo) => Promise<unknown>
  /** Responde como se desfaz. */
  fazer: (gemeo: Gemeo) => Promise<() => Promise<unknown>>
}
export type Atos = Readonly<Record<string, Ato>>

const uteis = diasDoMes(MES).filter(dia => diaDaSemana(dia) % 6 > 0)
const DE_DIA = { horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
const SEMANA = { tipoJornada: '5x2', ...DE_DIA, diasFolga: [0, 6] }
const PLANTAO = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', intervaloMin: 60 }

const previsto = ({ tipoJornada, horaEntrada, horaSaida }: typeof SEMANA | typeof PLANTAO) => ({
  id: 'linha',
  funcao: 'Porteiro',
  quantidade: 1,
  escala: tipoJornada,
  horaInicio: horaEntrada,
  horaFim: horaSaida,
  horario: `${horaEntrada}–${horaSaida}`,
})

export const fichaDe = ({ empresa }: Gemeo, id: string): Omit<Funcionario, 'id'> => ({
  nome: id,
  matricula: id,
  email: `${id}@casa.example`,
  cpf: cpfDeExemplo(criarSorteio(id)),
  cargo: 'Porteiro',
  status: 'Ativo',
  empresaId: empresa,
  admissao: '2025-03-10',
  feriasEmAbertoDesde: '2025-03-10',
  pontoDesde: COMECA,
  vinculo: 'CLT - Prazo Indeterminado',
  salarioCentavos: 2200_00,
  usaVR: true,
  usaVT: true,
  perfilBeneficioId: 'dia',
})

/** O que as salas fazem sozinhas no fim do dia e na madrugada seguinte, e no dia em que se fatura. */
const DE_CADA_DIA = [
  'alarmeDeFalta',
  'situacaoDaManha',
  'concluirSaidas',
  'eventosPorGerar',
  'postosDoContrato',
  'extrasDeQuemAfinalVeio',
]
const DO_DIA_PRIMEIRO = ['situacaoDaManha', 'faturarOMes', 'postosDoContrato']

// Sem correio ninguém assina: é por ele que chega o código.
const { variaveis, fechar } = await abrirSmtpDeTeste()
afterAll(fechar)
export const AJUSTES = { variaveis }

export async function abrirGemeos(casa: Vida['casa']) {
  const { banco, raiz, servidor, gravar } = casa
  /** Quem está no escritório. */
  const marta = { uid: servidor.uids.Admin, nome: 'Marta' }
  const esperar = () => servidor.gatilhos.esperar()
  await gravar('config/dp', {
    perfis: [{ id: 'dia', nome: 'Dia', vrValorDiaCentavos: 30_00, vtValorDiaCentavos: 10_00 }],
    cargos: [{ nome: 'Porteiro', ativo: true, salarioBaseCentavos: 2000_00 }],
    compras: { quemLancaNaoAprova: false, adminPreparaEAprovaBeneficio: true },
    localPadrao: { uf: 'RJ', municipio: 'Rio de Janeiro' },
  })
  await gravar('config/faturamento', { auditoria: { ligada: false }, alcada: {} })
  await gravar('fornecedores/sol', { nome: 'Sol', ativo: true })

  function registrosDe(gemeo: Gemeo): [caminho: string, dados: object][] {
    const { marca, empresa, cliente, contrato, portaria, garagem, doca, ana, bia, rui, eva, banco, outroBanco } = gemeo
    const saldo = { valorCentavos: 50_000_00, em: `${MES}-01`, origem: 'digitado' } as const
    const conta = (apelido: string): Omit<ContaFinanceira, 'id'> => ({
      apelido: `${apelido} ${marca}`,
      empresaId: empresa,
      tipo: 'corrente',
      ativo: true,
      saldo,
    })
    const posto = (nome: string, jornada: typeof SEMANA | typeof PLANTAO): Omit<Posto, 'id'> => ({
      nome: `${nome} ${marca}`,
      clienteId: cliente,
      contratoId: contrato,
      status: 'Ativo',
      regimeEscala: 'escala',
      uf: 'RJ',
      municipio: 'Rio de Janeiro',
      previstos: [previsto(jornada)],
    })
    const lotacao = (funcionarioId: string, postoId: string, jornada: object): Omit<Lotacao, 'id'> => ({
      funcionarioId,
      funcionarioNome: funcionarioId,
      postoId,
      postoNome: postoId,
      status: 'Ativo',
      noPostoDesde: '2026-10-01',
      ...jornada,
    })
    const turnos = Object.entries({ [ana]: portaria, [bia]: garagem }).flatMap(([funcionarioId, postoId]) =>
      uteis
        .filter(dia => dia <= PUBLICADA_ATE)
        .map((data): [string, Omit<Turno, 'id'>] => [
          `turnos/${idDoTurno(postoId, data, funcionarioId)}`,
          {
            postoId,
            data,
            funcionarioId,
            funcionarioNome: funcionarioId,
            funcao: 'Porteiro',
            horario: '08:00–17:00',
            estado: 'publicado',
            publicadoEm: `${COMECA}T12:00:00Z`,
          },
        ]),
    )
    const termos: Omit<Contrato, 'id'> = {
      numero: marca,
      clienteId: cliente,
      empresaId: empresa,
      status: 'Ativo',
      descricao: 'Portaria',
      valorMensalCentavos: 10_000_00,
      diaVencimento: 20,
      vigenciaInicio: '2026-10-01',
      retencoes: { inssRetido: true },
      fiscal: { servicoId: 'vigilancia' },
      funcoes: [previsto(SEMANA)],
    }
    const chave = registrosDoBemNovo({
      id: gemeo.chave,
      numero: marca,
      dados: { categoria: 'Chave', modelo: 'Porta' },
      autor: marta,
      destino: { tipo: 'almoxarifado', id: null, nome: 'Almoxarifado' },
      clienteId: null,
    })
    const cnpj = (deQuem: string) => cnpjDeExemplo(criarSorteio(deQuem))
    const camisa = { nome: `Camisa ${marca}`, categoria: 'uniforme', natureza: 'pessoal', unidade: 'un', ativo: true }
    return [
      [`empresas/${empresa}`, { nome: empresa, cnpj: cnpj(empresa), ativo: true, regimeTributario: 'presumido' }],
      [`clientes/${cliente}`, { nome: cliente, status: 'Ativo', cnpj: cnpj(cliente), tipoTomador: 'pj_privada' }],
      [`contratos/${contrato}`, termos],
      [`postos/${portaria}`, posto('Portaria', SEMANA)],
      [`postos/${garagem}`, posto('Garagem', SEMANA)],
      [`postos/${doca}`, posto('Doca', PLANTAO)],
      ...[ana, bia, rui, eva].map((id): [string, object] => [`funcionarios/${id}`, fichaDe(gemeo, id)]),
      [`escalas/${ana}`, lotacao(ana, portaria, SEMANA)],
      [`escalas/${bia}`, lotacao(bia, garagem, SEMANA)],
      [`escalas/${rui}`, lotacao(rui, doca, { ...PLANTAO, diaBase: COMECA })],
      [`escalas/${eva}`, lotacao(eva, doca, { ...PLANTAO, diaBase: `${MES}-03` })],
      [`contas_financeiras/${banco}`, { ...conta('Banco'), recebimentoPadrao: true }],
      [`contas_financeiras/${outroBanco}`, conta('Outro banco')],
      [`almox_itens/${gemeo.camisa}`, { ...camisa, grade: [], fotos: [] }],
      [`veiculos/${gemeo.carro}`, { placa: marca, situacao: 'ativo', empresaId: empresa, kmAtual: 50_000 }],
      ...chave.itens.map(({ name, id, data }): [string, object] => [`${name}/${id}`, data!]),
      ...turnos,
    ]
  }

  /** Ana e Bia vieram todos os dias, até ontem. */
  async function bater(gemeos: readonly Gemeo[]) {
    const calado = banco.semGatilhos()
    const marcas = { Entrada: '08:00', 'Saída Almoço': '12:00', 'Retorno Almoço': '13:00', Saída: '17:00' }
    for (const { ana, bia, portaria, garagem } of gemeos) {
      const lote = calado.lote()
      for (const [funcionarioId, postoId] of Object.entries({ [ana]: portaria, [bia]: garagem }))
        for (const dia of uteis.filter(um => um <= ONTEM))
          for (const [tipo, hora] of Object.entries(marcas)) {
            const data = new Date(`${dia}T${hora}:00-03:00`).toISOString()
            const batida = { funcionarioId, funcionarioNome: funcionarioId, tipo, data, postoId, metodo: 'facial' }
            lote.gravar(`${raiz}/pontos/${funcionarioId}-${dia}-${hora.slice(0, 2)}`, batida)
          }
      await calado.escrever(lote)
    }
  }

  /** Dez camisas na prateleira de cada um, a fatura de outubro, e uma conta a pagar. */
  async function comDinheiro(gemeos: readonly Gemeo[]) {
    const deOutubro = { tipo: 'contrato', competencia: '2026-10' } as const
    const emitidas = await emitirFaturasEmLotes(gemeos.map(({ contrato }) => ({ ...deOutubro, contratoId: contrato })))
    for (const { faturaId, texto } of emitidas) if (!faturaId) throw new Error(texto)
    const dez = { tamanho: null, quantidade: 10, custoUnitarioCentavos: 100_00 }
    const linhas = gemeos.map(({ camisa }) => ({ ...dez, itemId: camisa }))
    await gravarDeTeste({ tipo: 'entrada', fornecedorId: 'sol', notaFiscal: '1', linhas })
    const datas = { dataCompetencia: `${MES}-05`, dataVencimento: `${MES}-15` }
    const campos = { descricao: 'Conta', valorCentavos: 1_000_00, categoriaId: 'des-outras', ...datas }
    await gravarOuFalhar(
      gemeos.map(({ conta, empresa }) => ({ op: 'criar', id: conta, campos: { ...campos, empresaId: empresa } })),
    )
  }

  async function rodar(dia: Dia, hora: string, rotinas: readonly string[]) {
    await saltarPara(casa, dia, hora)
    for (const rotina of rotinas) await casa.rotina(rotina)
    await esperar()
  }

  return {
    ...casa,
    esperar,
    marta,
    async lerUm<T>(colecao: string, id: string): Promise<T & { id: string }> {
      const lido = await banco.ler<T>(`${raiz}/${colecao}/${id}`)
      if (!lido) throw new Error(`Já não há ${colecao}/${id}.`)
      return { ...lido, id }
    },
    lerOnde: <T>(colecao: string, campo: string, valor: string) =>
      banco.buscar<T & { id: string }>(`${raiz}/${colecao}`, { filtros: [[campo, '==', valor]] }),

    /** Todos iguais, e na manhã do dia em que se lhes faz alguma coisa. */
    async nascer(quantos: number): Promise<Gemeo[]> {
      const gemeos = Array.from({ length: quantos }, (_, n) => gemeoDe(marcaDe(n)))
      for (const gemeo of gemeos) {
        const lote = banco.lote()
        for (const [caminho, dados] of registrosDe(gemeo)) lote.gravar(`${raiz}/${caminho}`, dados)
        await banco.escrever(lote)
      }
      await esperar()
      casa.em(ONTEM, '20:00')
      await bater(gemeos)
      await saltarPara(casa, HOJE, '09:00')
      await comDinheiro(gemeos)
      await esperar()
      return gemeos
    },

    async chegarADezembro() {
      await rodar(HOJE, '18:30', DE_CADA_DIA)
      await rodar(AMANHA, '05:30', DE_CADA_DIA)
      await rodar('2026-12-01', '10:00', DO_DIA_PRIMEIRO)
    },
  }
}
export type Mundo = Awaited<ReturnType<typeof abrirGemeos>>
