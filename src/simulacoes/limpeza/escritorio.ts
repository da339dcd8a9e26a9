import { salvarEdicaoDaPolitica } from '@/beneficios/convencoes/politicaBeneficioEdicao'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import type { VersaoDoInstrumento } from '@/convencoes/instrumentos'
import { ligadas } from '@/convencoes/regua/paraTestes'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { setItem } from '@/data/gravacao/itens'
import { criarLotacao } from '@/escalas/lotar/gravarLotacao'
import { alterarEscala, baterPonto, lerFicha } from '../escalaEPonto'
import { assinarOAcordo } from '../reajuste'
import { type Casa, criarAtos } from '../salarios/escritorio'
import type { Fato } from '../salarios/mundo'
import {
  ACORDOS,
  AUMENTO,
  EMPRESAS,
  type Empresa,
  JORNADAS,
  type Jornada,
  NA_AGENDA,
  type Pessoa,
  POSTOS,
  postoDe,
  postoEm,
  trabalhou,
  UFS,
  type Uf,
} from './mundo'

/* Quem registra, pelas telas: só sabe o que lhe disseram, e o que elas propõem. */

const CARGO = 'Auxiliar de limpeza'
const CATEGORIA = 'Asseio e conservação'

const vespera = (dia: Dia) => somarDias(dia, -1)
const umAnoDepois = (dia: Dia, anos = 1) => `${Number(dia.slice(0, 4)) + anos}${dia.slice(4)}`

const politica = (uf: Uf) => {
  const { nome, refeicao, partePct } = ACORDOS[uf]
  const desconto = { modo: 'fixo', percentual: partePct, arredondamento: 'comercial', clausula: '12' }
  return {
    ...{ id: `pol-${uf}`, nome: `Refeição ${nome}`, categoria: 'asseio', uf, municipios: [], sindicatoLaboral: nome },
    ...{ vigenteDe: '2025-01-01', vigenteAte: null, situacao: 'ativa', arredondamentoConfirmado: true },
    alimentacao: [
      { id: 'vr', tipo: 'VR', nome: 'Refeição', valorCentavos: refeicao[0], unidade: 'dia', clausula: '11', desconto },
    ],
  }
}

const tabela = (uf: Uf, id: string, centavos: number, vigenteDe: Dia, vigenteAte: Dia): ConvencaoDaBiblioteca => ({
  ...{ id, nome: `Tabela ${id}`, uf, municipios: [], categoria: 'asseio', tipo: 'cct', vigenteDe, vigenteAte },
  tabelaDeFuncoes: [{ nome: CARGO, centavos }],
})

/** A que acabou, e a que se há de assinar. */
function versoes(uf: Uf): [VersaoDoInstrumento, VersaoDoInstrumento] {
  const { desde, extra } = ACORDOS[uf]
  const clausulas = {
    beneficioPoliticaId: `pol-${uf}`,
    adicionais: { horaExtraComumPct: extra, horaExtraDomingoFeriadoPct: 100 },
  }
  return [
    {
      ...{ id: 'antes', vigenteDe: umAnoDepois(desde, -1), vigenteAte: vespera(desde), situacao: 'ativa' },
      clausulas: { ...clausulas, bibliotecaConvencaoId: `${uf}-antes` },
    },
    {
      ...{ id: 'nova', vigenteDe: desde, vigenteAte: vespera(umAnoDepois(desde)), situacao: 'ativa' },
      clausulas: { ...clausulas, bibliotecaConvencaoId: `${uf}-nova`, reajuste: { percentual: AUMENTO } },
    },
  ]
}

const rota = (posto: string) => ({
  trechos: [
    {
      ...{ id: 't', descricao: 'Ônibus', modo: 'onibus' as const, tarifaId: `onibus-${posto}`, tarifaCentavos: 0 },
      viagensDia: 2,
    },
  ],
})

function horarioDe(jornada: Jornada, diaBase: Dia) {
  const { minutos: _, ...horario } = JORNADAS[jornada]
  return { ...horario, ...(jornada === '12x36' && { diaBase }) }
}

async function montarEmpresas({ banco, gravar }: Casa) {
  await gravar('empresas/e1', { nome: 'Limpa Bem', cnpj: '11222333000181' })
  await gravar('empresas/e2', { nome: 'Limpa Bem Sul', cnpj: '11222333000262' })
  await gravar('config/dp', {
    ...{ cargos: [{ nome: CARGO, categoriaSindical: CATEGORIA, ativo: true }], perfis: [], ...ligadas() },
    ...{ risco: { baseInsalubridade: 'minimo-nacional' }, feriadosLocais: NA_AGENDA },
    politicasBeneficio: UFS.map(politica),
    compras: { adminPreparaEAprovaBeneficio: true },
    tarifasVT: POSTOS.map(({ id, uf, municipio, passagem }) => ({
      ...{ id: `onibus-${id}`, nome: `Ônibus ${municipio}`, modo: 'onibus', sistema: 'jae', valorCentavos: passagem },
      abrangencia: { uf, municipio },
    })),
  })
  for (const { id, uf, municipio, insalubridade } of POSTOS) {
    await gravar(`postos/${id}`, { nome: id, clienteId: `c-${id}`, uf, municipio })
    if (insalubridade) await gravar(`postos_risco/${id}`, { insalubridadePct: insalubridade })
  }
  for (const [i, uf] of UFS.entries()) {
    const { nome, piso, desde } = ACORDOS[uf]
    const sindicato = { nome, cnpj: `1144477700016${i}`, tipo: 'laboral', categoria: CATEGORIA }
    await gravar(`sindicatos/${uf}`, { ...sindicato, base: { uf, municipios: [] } })
    const anexos = EMPRESAS.map(empresaId => ({
      ...{ empresaId, instrumentoId: uf, preponderante: false, justificativa: null, em: '' },
    }))
    await gravar(`instrumentos/${uf}`, {
      ...{ tipo: 'CCT', nome: `CCT ${nome}`, categoria: CATEGORIA, sindicatoLaboralId: uf, anexos },
      ...{ dataBaseMes: Number(desde.slice(5, 7)), versoes: versoes(uf).slice(0, 1) },
    })
    const daVelha = tabela(uf, `${uf}-antes`, piso[0], umAnoDepois(desde, -1), vespera(desde))
    const daNova = tabela(uf, `${uf}-nova`, piso[1], desde, vespera(umAnoDepois(desde)))
    for (const { id, ...dados } of [daVelha, daNova]) await banco.mesclar(`convencoes/${id}`, dados)
  }
}

export async function abrirEscritorio(casa: Casa, gente: readonly Pessoa[]) {
  const { banco, raiz, gravar, servidor } = casa
  const esperar = () => servidor.gatilhos.esperar()
  const comeca = hoje()
  await montarEmpresas(casa)

  const { mudarContrato } = criarAtos(
    casa,
    () => ({}),
    async () => {},
  )

  async function admitir({ id, admissao, jornada, postos, salario, feriasDesde, diaBase, usaVT }: Pessoa) {
    const { id: postoId, empresa: empresaId, uf } = postoDe(postos[0]!.valor)
    await setItem('funcionarios', id, {
      ...{ nome: id, matricula: id, status: 'Ativo', empresaId, cargo: CARGO, admissao },
      ...{ vinculo: 'CLT - Prazo Indeterminado', pontoDesde: [admissao, hoje()].sort()[1] },
      salarioCentavos: salario[0]!.valor,
      descontosRecorrentes: [
        {
          ...{ id: 'sindicato', descricao: 'Contribuição assistencial', valorCentavos: ACORDOS[uf].contribuicao },
          ...{ ativo: true, sindical: true, autorizadoEm: comeca },
        },
      ],
      ...(admissao < comeca && { feriasEmAbertoDesde: feriasDesde, diasDeFeriasEmAberto: 30 }),
      ...{ usaVT, usaVR: true, usaVA: false, dataNasc: '1990-01-01', cpf: cpfDeExemplo(criarSorteio(id)) },
      valeTransporte: {
        ...rota(postoId),
        cartoes: [{ id: 'c', operadora: 'jae', numero: `10200${id.slice(1)}11` }],
      },
    } as Partial<Funcionario>)
    const lotacao = { funcionarioId: id, funcionarioNome: id, postoId, postoNome: postoId, status: 'Ativo' as const }
    await criarLotacao({ ...lotacao, ...horarioDe(jornada, diaBase) }, [])
    await esperar()
  }

  async function transferir({ id, jornada, diaBase }: Pessoa, { valor: postoId, desde }: Fato<string>) {
    await alterarEscala(casa, id, { ...horarioDe(jornada, diaBase), postoId }, desde)
    await esperar()
  }

  /** Da matriz à filial, ou de volta: "Transferir de empresa". */
  const mudarDeEmpresa = (funcionarioId: string, empresaId: Empresa, empresaDestinoId: Empresa, desde: Dia) =>
    pedirAoEsocial<typeof import('@/esocial/pessoas/transferencia/servidor/transferir.acao')>({
      ...{ acao: 'transferir', funcionarioId, empresaId, empresaDestinoId, ultimoDiaNaOrigem: vespera(desde) },
    })

  /** Com a casa nova, o ônibus da cidade, desde o dia em que lá começou. */
  async function mudarRota({ id }: Pessoa, { valor: postoId, desde }: Fato<string>) {
    const aoAbrir = await lerFicha(casa, id)
    const ficha = { valeTransporte: { ...aoAbrir.valeTransporte, ...rota(postoId) } }
    const partes = { lotacao: null, foto: null }
    const { falhas } = await gravarPartes({ id, aoAbrir, ficha, desde: { beneficios: desde }, ...partes })
    if (falhas.length) throw new Error(`${id}: ${JSON.stringify(falhas)}`)
    await esperar()
  }

  /** "Convenções do benefício": o valor novo, desde a data-base. */
  async function subirARefeicao(uf: Uf) {
    const { politicasBeneficio: politicas = [] } = (await banco.ler<ParametrosDoDp>(`${raiz}/config/dp`))!
    const atual = politicas.find(({ id }) => id === `pol-${uf}`)!
    const alimentacao = atual.alimentacao.map(regra => ({ ...regra, valorCentavos: ACORDOS[uf].refeicao[1] }))
    const quem = { por: 'u', porNome: 'Marta', em: agoraEmISO() }
    const pedido = { politicas, id: atual.id, quem, editada: { ...atual, alimentacao }, aPartirDe: ACORDOS[uf].desde }
    const salva = salvarEdicaoDaPolitica({ ...pedido, cienteDoRetroativo: true })
    if (!salva.ok) throw new Error(`${uf}: ${JSON.stringify(salva)}`)
    await gravar('config/dp', { politicasBeneficio: salva.politicas })
  }

  async function reajustar(uf: Uf) {
    await subirARefeicao(uf)
    return assinarOAcordo(casa, uf, versoes(uf))
  }

  /** "…se a de antes continua a valer até lá, prolongue o fim dela." */
  const prolongar = (uf: Uf, vigenteAte: Dia) =>
    gravar(`instrumentos/${uf}`, { versoes: [{ ...versoes(uf)[0], vigenteAte }] })

  let bateuAte = comeca
  /** As batidas até à véspera. */
  async function bater() {
    const turnos = []
    for (; bateuAte < hoje(); bateuAte = somarDias(bateuAte, 1))
      for (const pessoa of gente) {
        const dia = bateuAte
        if (!trabalhou(pessoa, dia) && !pessoa.feriados.includes(dia)) continue
        const { horaEntrada, horaSaida, intervaloMin } = JORNADAS[pessoa.jornada]
        const em = (hora: string, mais = 0) => Date.parse(`${dia}T${hora}:00-03:00`) + mais * 60_000
        const marcas = {
          ...{ Entrada: em(horaEntrada), 'Saída Almoço': em('11:00'), 'Retorno Almoço': em('11:00', intervaloMin) },
          Saída: em(horaSaida, pessoa.extras.has(dia) ? 60 : 0),
        }
        turnos.push({ funcionarioId: pessoa.id, postoId: postoEm(pessoa, dia).id, dia, marcas })
      }
    await baterPonto(casa, turnos)
  }

  return {
    ...{ admitir, transferir, mudarDeEmpresa, mudarRota, reajustar, prolongar, bater, mudarContrato, esperar },
  }
}
