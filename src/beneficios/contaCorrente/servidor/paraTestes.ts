/*
 * Sets up a small security company for tests and returns the functions that drive it. Records,
 * scales and punches are written straight to the database, while orders go through the real server
 * functions under the RH and Financeiro pages. The returned functions share the same bank,
 * environment and month, and people must be admitted before an order can include them. montar,
 * congelar and comprar build on one another, each taking the order further.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Banco } from '@nuvem/servidor/banco'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { Beneficio } from '../../compraDeBeneficio'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import { valorNoCartao } from '../../pedidos/valorDaLinha'

type Papel = 'rh' | 'financeiro'
/**
 * These imports serve the types only, so the server functions are not loaded by this module.
 */
type Acao = typeof import('../../pedidos/servidor/beneficioPedidoAcao.funcao')
type Montar = typeof import('../../pedidos/servidor/beneficioPedidoMontar.funcao')
type Previa = typeof import('../../pedidos/servidor/beneficioPedidoPrevia.funcao')

/**
 * The id is fixed: a second call in the same environment writes over the same company.
 */
const empresaId = 'ensaio'
const SEDE = 'ensaio-sede'
const VIZINHO = 'ensaio-vizinho'
/**
 * Odd numbers from 1 to 31; trabalhar drops those the month does not have.
 */
const IMPARES = Array.from({ length: 16 }, (_, i) => 2 * i + 1)

/** A refeição dos vigilantes do Rio, ou de onde `resto` disser, sem parte a descontar se a regra não a tiver. */
export const politica = (id: string, valorCentavos: number, resto: object = {}, regra: object = {}) => ({
  id,
  nome: id,
  categoria: 'vigilancia',
  uf: 'RJ',
  municipios: [],
  vigenteDe: '2020-01-01',
  vigenteAte: null,
  situacao: 'ativa',
  sindicatoLaboral: id,
  ...resto,
  alimentacao: [
    { id: 'r', tipo: 'VR', nome: 'Tíquete', valorCentavos, unidade: 'plantao', clausula: 'cl. 1', ...regra },
  ],
})

/** Os R$ 40,00 por plantão da convenção de um estado, e a parte deles que se desconta. */
export const convencaoComDesconto = (uf: string, percentual: number) =>
  politica(
    uf,
    40_00,
    { uf },
    { desconto: { modo: 'fixo', percentual, arredondamento: 'comercial', clausula: 'cl. 2' } },
  )

/** Uma empresa de vigilantes em 12x36 nos dias ímpares de `mes`: refeição de 40,00 por acordo, transporte de 10,00. */
export async function empresaDeEnsaio(
  banco: Pick<Banco, 'mesclar' | 'buscar'>,
  ambiente: string,
  mes: Mes,
  como: Record<Papel, Parameters<typeof noServidor>[1]>,
) {
  // Merges, so writing to the same path again updates the record instead of replacing it whole.
  const gravar = (caminho: string, dados: object) => banco.mesclar(`orgs/${ambiente}/${caminho}`, dados)
  // The zero on the left keeps the dates in order when compared as text.
  const dia = (numero: number) => `${mes}-${String(numero).padStart(2, '0')}`
  const guardados = pedidosDoAmbiente(banco, ambiente)
  const ler = async (id: string) => (await guardados.pedido(id))!
  /** O que o pedido carrega no cartão de alguém. */
  async function cargaDe(funcionarioId: string, pedidoId: string) {
    // Meant for orders whose lines were saved and include the person; otherwise it throws.
    const gravadas = await guardados.linhas(await ler(pedidoId))
    return valorNoCartao(gravadas!.linhas.find(linha => linha.funcionarioId === funcionarioId)!)
  }
  await gravar(`empresas/${empresaId}`, { nome: 'Alfa Segurança', cnpj: '11222333000181' })
  // Two profiles allow transport by day, 10.00, or by month, 220.00. The 36.50 policy names no
  // company and the 40.00 one names this company, which lets tests see the agreement prevail.
  await gravar('config/dp', {
    perfis: [
      { id: 'ensaio-dia', nome: 'Dia', vtValorDiaCentavos: 10_00 },
      { id: 'ensaio-mes', nome: 'Mês', vtValorDiaCentavos: 220_00, vtUnidade: 'mes' },
    ],
    politicasBeneficio: [
      politica('cct', 36_50),
      politica('act', 40_00, { instrumento: 'ACT', empresaIds: [empresaId] }),
    ],
  })
  for (const id of [SEDE, VIZINHO]) await gravar(`postos/${id}`, { nome: id, uf: 'RJ', municipio: 'Rio de Janeiro' })

  async function admitir(funcionarioId: string, cpf: string, ficha: object = {}) {
    // ficha comes last, so a test can override any default field, including the company.
    await gravar(`funcionarios/${funcionarioId}`, {
      nome: `${funcionarioId} Lima`,
      cpf,
      matricula: cpf.slice(0, 4),
      dataNasc: '1990-01-01',
      status: 'Ativo',
      empresaId,
      cargo: 'Vigilante',
      admissao: dia(1),
      salarioCentavos: 3000_00,
      usaVT: true,
      usaVR: true,
      perfilBeneficioId: 'ensaio-dia',
      valeTransporte: { cartoes: [{ id: 'c', operadora: 'jae' }] },
      ...ficha,
    })
    // Starting on day 1, the 12x36 scale falls on the odd days, the same ones trabalhar uses by
    // default.
    await gravar(`escalas/${funcionarioId}`, {
      funcionarioId,
      postoId: SEDE,
      status: 'Ativo',
      tipoJornada: '12x36',
      diaBase: dia(1),
      horaEntrada: '07:00',
      horaSaida: '19:00',
    })
  }

  async function trabalhar(
    funcionarioId: string,
    { dias = IMPARES, faltas = [], coberturas = [] }: { dias?: number[]; faltas?: number[]; coberturas?: number[] },
  ) {
    // Stops by comparing dates as text: in June, day 31 is already past 2026-06-30.
    for (let n = 1; dia(n) <= ultimoDiaDoMes(mes); n++) {
      const cobre = coberturas.includes(n)
      // A cover wins over the rest: day 8 is recorded though it is even, and a day in both
      // coberturas and faltas is recorded too. An absence just leaves no punches.
      if (!cobre && (!dias.includes(n) || faltas.includes(n))) continue
      // The hours are in UTC: 10 and 22 are 07:00 and 19:00 in Rio, the times of the scale. The
      // ids repeat for the same day and hour, so calling again rewrites those punches but does not
      // erase days recorded before.
      for (const [tipo, hora] of [
        ['Entrada', 10],
        ['Saída', 22],
      ])
        await gravar(`pontos/${funcionarioId}-${n}-${hora}`, {
          funcionarioId,
          tipo,
          data: `${dia(n)}T${hora}:00:00.000Z`,
          postoId: cobre ? VIZINHO : SEDE,
        })
    }
  }

  // Records the absence as an occurrence and leaves the punches alone, unlike the faltas of
  // trabalhar.
  const lancarFalta = (funcionarioId: string, n: number) =>
    gravar(`ocorrencias/${funcionarioId}-${n}`, { funcionarioId, postoId: SEDE, data: dia(n), status: 'Falta' })

  const previa = async (pedidoId: string) => noServidor<Previa>('beneficioPedidoPrevia', como.rh)({ pedidoId })

  async function agir(papel: Papel, pedidoId: string, acao: string, dados: object = {}) {
    // The version is read anew for each action, since an earlier step may have changed the order's
    // lines.
    const { linhasVersao } = await ler(pedidoId)
    const entrada = { pedidoId, linhasVersao, acao, motivo: 'Conferido de novo com o posto', ...dados }
    const resposta = await noServidor<Acao>('beneficioPedidoAcao', como[papel])(entrada as never)
    // A refusal becomes an exception, so a test does not carry on with an order that did not
    // advance.
    if (!resposta.ok) throw new Error(resposta.motivo)
  }

  async function montar(competencia: Mes, beneficio: Beneficio, naEmpresa = empresaId): Promise<string> {
    const compra = { competencia, beneficio, empresaId: naEmpresa, operadora: beneficio === 'VT' ? '' : 'flash' }
    // A fresh key per call makes two equal purchases two separate requests.
    const entrada = { chave: crypto.randomUUID(), ...compra, forma: 'pix' as const }
    // Returns just the first order created.
    return (await noServidor<Montar>('beneficioPedidoMontar', como.rh)(entrada)).ids[0]!
  }

  async function congelar(...compra: Parameters<typeof montar>): Promise<string> {
    const id = await montar(...compra)
    await agir('rh', id, 'congelar')
    return id
  }

  async function comprar(...compra: Parameters<typeof montar>): Promise<string> {
    const id = await congelar(...compra)
    // Whatever the preview warns about is acknowledged before sending; then RH sends and
    // Financeiro approves, each under its own page.
    const { avisos } = await previa(id)
    if (avisos.length) await agir('rh', id, 'ciente', { avisos })
    await agir('rh', id, 'enviar-para-aprovacao')
    await agir('financeiro', id, 'aprovar')
    return id
  }

  return { empresaId, ler, cargaDe, admitir, trabalhar, lancarFalta, previa, agir, montar, congelar, comprar }
}
