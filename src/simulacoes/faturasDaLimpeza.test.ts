import { type Mes, mesesEntre, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { soma, somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { emitirNotaDaFatura } from '@/faturamento/notas/nfse'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { abrirEscritorio } from './clientes/escritorio'
import { postoDe } from './limpeza/mundo'
import { criarAgenda, simular, type Vida } from './paraTestes'

/*
 * As faturas de um ano da empresa de limpeza: cada cidade tem o seu ISS, uns clientes retêm-no e outros não, e há contratos com postos em
 * várias cidades e estados. O que cada fatura retém é a lei da cidade de cada posto, pelo que se cobra por ele. Vive-se com MUNDO=limpeza.
 */

const COMECA = '2026-01-02'
const INSS = 11
const MUNICIPIOS = [
  { ibge: '3550308', nome: 'São Paulo', uf: 'SP', issPct: 5 },
  { ibge: '3509502', nome: 'Campinas', uf: 'SP', issPct: 4 },
  { ibge: '3548500', nome: 'Santos', uf: 'SP', issPct: 3 },
  { ibge: '3106200', nome: 'Belo Horizonte', uf: 'MG', issPct: 2.5 },
  { ibge: '3118601', nome: 'Contagem', uf: 'MG', issPct: 3 },
  { ibge: '4314902', nome: 'Porto Alegre', uf: 'RS', issPct: 2.5 },
  { ibge: '4305108', nome: 'Caxias do Sul', uf: 'RS', issPct: 4 },
]
const INICIO = { competencia: COMECA.slice(0, 7) }
const CONFIG = { inicioNoSistema: { e1: INICIO, e2: INICIO } }
const issDe = (posto: string) => MUNICIPIOS.find(um => um.nome === postoDe(posto).municipio)!.issPct

/** Os postos do contrato de cada cliente. */
const CLIENTES = [
  { cnpj: '11444777000161', postos: ['hospital-sp'] },
  { cnpj: '33000167000101', postos: ['escritorio-sp', 'fabrica-campinas', 'clinica-santos'] },
  { cnpj: '60746948000112', postos: ['hospital-bh', 'banco-bh'] },
  { cnpj: '00000000000191', postos: ['shopping-contagem', 'clinica-poa'] },
  { cnpj: '33592510000154', postos: ['escola-poa'] },
  { cnpj: '60701190000104', postos: ['hospital-caxias'] },
]

interface Acordo {
  id: string
  postos: readonly string[]
  retem: boolean
  valores: ReadonlyMap<string, number>
}

async function montarEmpresas({ gravar }: Vida['casa']) {
  for (const [id, nome, cnpj, municipioIbge] of [
    ['e1', 'Limpa Bem', '11222333000181', '3550308'],
    ['e2', 'Limpa Bem Sul', '11222333000262', '4314902'],
  ] as const) {
    const fiscal = { provedor: 'simulado', ambiente: 'homologacao', municipioIbge, inscricaoMunicipal: '1' }
    await gravar(`empresas/${id}`, { nome, cnpj, regimeTributario: 'presumido', ativo: true, fiscal })
  }
  await gravar('config/servicos_fiscais', { municipios: MUNICIPIOS })
  await gravar('config/faturamento', CONFIG)
}

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const { gravar, ler } = casa
  const escritorio = abrirEscritorio(casa, CONFIG)
  await montarEmpresas(casa)

  async function assinar({ cnpj, postos }: (typeof CLIENTES)[number]): Promise<Acordo> {
    const { uf, municipio: cidade, empresa: empresaId } = postoDe(postos[0]!)
    const endereco = { cep: '01000-000', logradouro: 'Rua da Praia', numero: '1', complemento: '', bairro: 'Centro' }
    await gravar(`clientes/c-${cnpj}`, {
      ...{ nome: `Cliente de ${cidade}`, status: 'Ativo', cnpj, tipoTomador: 'pj_privada', optanteSimples: false },
      enderecoFiscal: { ...endereco, cidade, uf },
    })
    const retem = sorte.chance(0.7)
    const valores = new Map(postos.map(id => [id, postoDe(id).mensal + sorte.inteiro(0, 90) * 100_00]))
    const retencoes: Contrato['retencoes'] = {
      ...{ inssRetido: true, inssPct: INSS, familia: 'limpeza', issRetido: retem, pccRetido: false },
      ...(retem && sorte.chance(0.5) && { issPct: issDe(postos[0]!) }),
    }
    const id = await escritorio.assinar({
      ...{ clienteId: `c-${cnpj}`, empresaId, status: 'Ativo', descricao: 'Limpeza', vigenciaInicio: '2026-01-01' },
      ...{ valorMensalCentavos: soma([...valores.values()]), diaVencimento: 10, retencoes },
      fiscal: { servicoId: 'limpeza' },
    })
    for (const posto of postos) {
      const { municipio, uf: estado } = postoDe(posto)
      const lugar = { clienteId: `c-${cnpj}`, contratoId: id, uf: estado, municipio }
      await gravar(`postos/${posto}`, { nome: posto, status: 'Ativo', ...lugar })
    }
    return { id, postos, retem, valores }
  }
  const acordos: Acordo[] = []
  for (const cliente of CLIENTES) acordos.push(await assinar(cliente))

  function conferirAFatura({ id, postos, retem, valores }: Acordo, dele: readonly Fatura[], mes: Mes, dito = '') {
    const bruto = soma([...valores.values()])
    const itens = dele.flatMap(uma => uma.retencoes?.itens ?? [])
    const retido = (qual: string) => somaDe(itens, item => (item.id === qual ? item.valorCentavos : 0))
    const iss = retem ? somaDe(postos, posto => Math.round((valores.get(posto)! * issDe(posto)) / 100)) : 0
    for (const [assunto, ha, certo] of [
      ['Fatura', somaDe(dele, brutoDaFatura), bruto],
      ['ISS retido', retido('iss'), iss],
      ['INSS retido', retido('inss'), Math.floor((bruto * INSS) / 100)],
    ] as const) {
      const bate = Math.abs(ha - certo) <= 3
      const oQue = `${id}, ${mes}, ${postos}: ${formatarCentavos(ha)} em vez de ${formatarCentavos(certo)}; ${dito}`
      balanco.anotar(assunto, bate ? 'certas' : dito ? 'abertas' : 'erradas', oQue, bate ? 0 : certo - ha)
    }
  }

  async function conferirANota({ id }: Fatura, { postos }: Acordo) {
    const recusa = await emitirNotaDaFatura(id).then(
      () => '',
      (erro: Error) => erro.message,
    )
    await casa.servidor.gatilhos.esperar()
    const nota = (await ler<NotaFiscalServico>('notas_fiscais')).find(uma => uma.faturaId === id)
    const certa = !!nota && postos.every(posto => issDe(posto) === nota.valores?.issPct)
    const oQue = `${hoje()}, ${postos}: ${recusa || `ISS de ${nota?.valores?.issPct}%`}`
    balanco.anotar('Nota', certa ? 'certas' : recusa ? 'abertas' : 'erradas', oQue)
  }

  const agenda = criarAgenda(casa)
  for (const mes of mesesEntre('2026-01', inteira ? '2026-12' : '2026-02'))
    agenda.marcar(`${proximaCompetencia(mes)}-01`, '10:00', async () => {
      const ditos = new Map<string, string>()
      const falhas = await escritorio.emitir((item, porque) => !!ditos.set(item.contratoId ?? '', porque))
      for (const falha of falhas) balanco.anotar('Emissão', 'abertas', `${hoje()}: ${JSON.stringify(falha)}`)
      const doMes = (await ler<Fatura>('faturas')).filter(
        uma => uma.competencia === mes && !faturaCancelada(uma) && faturaEmitidaOuPaga(uma),
      )
      for (const acordo of acordos) {
        const dele = doMes.filter(uma => uma.contratoId === acordo.id)
        conferirAFatura(acordo, dele, mes, ditos.get(acordo.id))
        for (const fatura of dele) await conferirANota(fatura, acordo)
      }
    })
  await agenda.viverTudo()
}

simular({ nome: 'Faturas da limpeza', comeca: COMECA, viver, mundos: ['limpeza'], semComum: true })
