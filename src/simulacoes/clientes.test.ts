import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes, type Mes, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Posto } from '@/escalas/tipos'
import { pendencias } from '@/faturamento/central/aFaturar/filtrosDoAFaturar'
import { planoDeEmissao } from '@/faturamento/central/planoDeEmissao'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { abrirContrato, camposDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { criarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import { normalizarAuditoria } from '@/faturamento/emitir/configDaAuditoria'
import { emitirLote } from '@/faturamento/emitir/emitirLote'
import { brutoDaFatura, creditoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { coberturaDosPostos } from '@/faturamento/medir/coberturaDosPostos'
import { fechamentoDaMedicao } from '@/faturamento/medir/faturaDaMedicao'
import { apurarNoServidor, criarMedicao, fecharMedicao } from '@/faturamento/medir/gravarMedicao'
import {
  comOEfetivoDosPostos,
  comOsTurnosContados,
  paraMontar,
  postosDaMedicao,
} from '@/faturamento/medir/montarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { type Acordo, devidoNoMes, mesesDepois, type Retem, retencaoDe, valorDoMes } from './clientes/paraTestes'
import { simular, type Vida } from './paraTestes'

/*
 * Um ano dos clientes: o que se combinou com cada um e quem esteve em cada posto são a verdade. O escritório cadastra, mede e emite pelo
 * que as telas propõem. Cada mês cobra-se uma vez, pelo valor certo e com a retenção certa.
 */

const COMECA = '2026-11-01'
const NOMES =
  `Condomínio Jardim das Acácias|Colégio Santa Mônica|Hospital São Lucas|Supermercados Bom Preço|Transportadora Rio Branco|Clínica Vida Plena
Shopping Norte Sul|Faculdade do Vale|Auto Posto Estrela|Laboratório Central|Construtora Horizonte|Hotel Beira Mar`.split(
    /[|\n]/,
  )
const RETENCOES: readonly Retem[] = [
  {},
  {},
  { pcc: true },
  { inss: 1100 },
  { iss: 500 },
  { inss: 1100, pcc: true, irrf: 100, iss: 500 },
]
const JORNADA = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', intervaloMin: 60 }
const LINHA = { funcao: 'Porteiro', quantidade: 2, escala: '12x36', horaInicio: '07:00', horaFim: '19:00', horario: '' }

const regraDe = ({ inss, pcc, irrf, iss }: Retem): Contrato['retencoes'] => ({
  inssRetido: !!inss,
  inssPct: (inss ?? 1100) / 100,
  pccRetido: !!pcc,
  pccPct: 4.65,
  pccPela: 'lei',
  irrfRetido: !!irrf,
  irrfPct: (irrf ?? 100) / 100,
  issRetido: !!iss,
  issPct: (iss ?? 500) / 100,
})

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const { em, gravar, ler, banco, raiz, servidor } = casa
  const esperar = () => servidor.gatilhos.esperar()
  const acordos: Acordo[] = []
  const primeiroMes = COMECA.slice(0, 7)

  // ── a casa ──
  await gravar('empresas/e', {
    nome: 'Guarda Serviços',
    cnpj: '11222333000181',
    regimeTributario: 'presumido',
    ativo: true,
  })

  /** Um contrato, com os postos dele e quem lá trabalha. */
  async function contratar(i: number, medido: boolean, de: Dia): Promise<Acordo> {
    const nome = NOMES[i % NOMES.length]!
    const clienteId = `c${i}`
    await gravar(`clientes/${clienteId}`, { nome, status: 'Ativo' })
    const [valorMensalCentavos, retem] = [
      sorte.inteiro(80, 400) * 100_00 + sorte.um([0, 0, 47_13]),
      sorte.um(RETENCOES),
    ]
    const termos: Partial<Contrato> = {
      ...{ clienteId, empresaId: 'e', status: 'Ativo', descricao: 'Portaria', valorMensalCentavos, vigenciaInicio: de },
      ...{ diaVencimento: sorte.um([5, 10, 20, 31]), reajusteIndice: 'Dissídio da categoria' },
      ...(Object.keys(retem).length && { retencoes: regraDe(retem) }),
    }
    const id = await criarContrato(
      camposDoContrato(abrirContrato(termos), {}, 'Marta', ''),
      await ler<Contrato>('contratos'),
    )
    const acordo: Acordo = {
      ...{ id, nome, clienteId, medido, de, ate: null, retem, acertos: [], postos: [] },
      precos: [{ desde: de.slice(0, 7), centavos: valorMensalCentavos }],
    }
    for (let n = 0; n < (medido ? sorte.inteiro(1, 2) : 1); n++) {
      const posto = { id: `p${i}-${n}`, nome: `${n ? 'Garagem' : 'Portaria'} ${nome}` }
      await gravar(`postos/${posto.id}`, {
        nome: posto.nome,
        clienteId,
        contratoId: id,
        status: 'Ativo',
        previstos: [LINHA],
      })
      acordo.postos.push({ ...posto, esperados: new Map(), feitos: new Map() })
      for (const turma of medido ? [0, 1] : []) {
        const quem = `${posto.id}-${turma}`
        const ficha = {
          nome: `Porteiro ${quem}`,
          empresaId: 'e',
          status: 'Ativo',
          cargo: 'Porteiro',
          admissao: '2025-02-03',
        }
        await gravar(`funcionarios/${quem}`, { ...ficha, pontoDesde: COMECA, vinculo: 'CLT - Prazo Indeterminado' })
        const base = { diaBase: somarDias(COMECA, turma), funcionarioId: quem, postoId: posto.id, status: 'Ativo' }
        await gravar(`escalas/${quem}`, { ...base, ...JORNADA })
      }
    }
    acordos.push(acordo)
    return acordo
  }

  // ── a rua ──
  /** Quem esteve em cada posto medido, num mês: de cem turnos, três ficam sem ninguém. */
  async function trabalhar(mes: Mes) {
    const lote = banco.lote()
    for (const { postos, medido, de } of acordos)
      for (const posto of medido ? postos : []) {
        const dias = diasDoMes(mes).filter(dia => dia >= de)
        let feitos = 0
        for (const dia of dias) {
          if (sorte.chance(0.03)) continue
          feitos++
          const turma = Math.round((Date.parse(dia) - Date.parse(COMECA)) / 86_400_000) % 2
          const dela = { funcionarioId: `${posto.id}-${turma}`, postoId: posto.id }
          for (const [tipo, hora] of [
            ['Entrada', '10:0'],
            ['Saída', '22:0'],
          ])
            lote.gravar(`${raiz}/pontos/${posto.id}-${dia}-${tipo}`, {
              ...dela,
              tipo,
              data: `${dia}T${hora}${sorte.inteiro(0, 9)}:00.000Z`,
            })
        }
        posto.esperados.set(mes, dias.length)
        posto.feitos.set(mes, feitos)
      }
    await banco.escrever(lote)
    await esperar()
  }

  // ── o escritório ──
  async function cadastros() {
    return {
      contratos: await ler<Contrato>('contratos'),
      encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
      medicoes: await ler<Medicao>('medicoes'),
      faturas: await ler<Fatura>('faturas'),
      empresas: await ler<Empresa>('empresas'),
      clientes: await ler<Cliente>('clientes'),
      postos: await ler<Posto>('postos'),
    }
  }

  /** "Nova medição", "Apurar" e "Fechar", com o que a tela propõe. */
  async function medir(acordo: Acordo, mes: Mes) {
    const { contratos, postos, clientes } = await cadastros()
    const contrato = contratos.find(({ id }) => id === acordo.id)!
    const montadaCom = paraMontar(contrato, mes)
    const nova: Medicao = {
      ...{ id: '', contratoId: contrato.id, clienteId: contrato.clienteId, clienteNome: acordo.nome, competencia: mes },
      ...{ status: 'Aberta', indicadores: [], montadaCom },
      postos: postosDaMedicao(contrato, postos, montadaCom.valorCentavos, mes),
    }
    const apurada = await apurarNoServidor(nova)
    for (const aviso of apurada.avisos) balanco.anotar('medições', 'abertas', `${acordo.nome} ${mes}: ${aviso}`)
    const medicao = comOsTurnosContados(comOEfetivoDosPostos(nova, postos), contrato, apurada.comparacao)
    medicao.id = await criarMedicao(medicao)
    const cliente = clientes.find(({ id }) => id === contrato.clienteId)!
    const { faturaPronta, ...fechada } = fechamentoDaMedicao(medicao, { contrato, cliente }, new Date().toISOString())
    await fecharMedicao(medicao.id, medicao, { ...fechada, faturaPronta: { ...faturaPronta, medicaoId: medicao.id } })
    await esperar()
    const { liquidoCentavos } = coberturaDosPostos(medicao)
    if (liquidoCentavos !== valorDoMes(acordo, mes) && !apurada.avisos.length)
      balanco.anotar(
        'medições',
        'erradas',
        `${acordo.nome} ${mes}: ${liquidoCentavos} e não ${valorDoMes(acordo, mes)}`,
      )
  }

  /** "Marcar todas", "Conferir o lote" e "Emitir"; o que ficou em triagem confere-se com o papel. */
  async function emitir() {
    const listas = await cadastros()
    const { itens } = calcularAFaturar({
      ...listas,
      hoje: hoje(),
      centralLigada: false,
      config: lerServicosFiscais(null),
    })
    const escolhidas = pendencias(itens, false, '', hoje())
    const auditoria = normalizarAuditoria(null)
    const semLiberar = planoDeEmissao(escolhidas, { ...listas, auditoria })
    const liberadas = new Map(
      semLiberar.linhas.flatMap(({ item, emTriagem }) =>
        emTriagem ? [[item.chave, { justificativa: 'Conferida com o contrato assinado' }]] : [],
      ),
    )
    const previa = planoDeEmissao(escolhidas, { ...listas, auditoria, liberadas })
    const quem = { uid: servidor.uids.Admin, nome: 'Marta' }
    const resultados = await emitirLote({ previa, liberadas, vencimentos: new Map(), controles: { quem } })
    for (const { estado, texto, item } of resultados)
      if (!['emitida', 'criada'].includes(estado))
        balanco.anotar('emissão', 'abertas', `${item.descricao}: ${estado} ${texto}`)
    await esperar()
  }

  // ── o que se cobrou, contra o que se devia ──
  async function conferir(mes: Mes) {
    const faturas = (await ler<Fatura>('faturas')).filter(uma => uma.competencia === mes && !faturaCancelada(uma))
    for (const acordo of acordos) {
      const dele = faturas.filter(({ contratoId }) => contratoId === acordo.id)
      const emitidas = dele.filter(faturaEmitidaOuPaga)
      const [cobrado, devido] = [
        somaDe(emitidas, um => brutoDaFatura(um) - creditoDaFatura(um)),
        devidoNoMes(acordo, mes),
      ]
      const quem = `${acordo.nome} ${mes}`
      const [disse, eram] = [cobrado, devido].map(formatarCentavos)
      balanco.anotar(
        'valor do mês',
        cobrado === devido ? 'certas' : 'erradas',
        `${quem}: ${disse} e não ${eram}`,
        cobrado - devido,
      )
      if (emitidas.filter(({ adicional }) => !adicional).length > 1) balanco.anotar('uma vez só', 'erradas', quem)
      for (const uma of emitidas) {
        const retido = retencaoDe(brutoDaFatura(uma), acordo.retem, uma.dataVencimento!)
        const disse = uma.retencoes?.totalRetidoCentavos ?? 0
        balanco.anotar(
          'retenção',
          disse === retido ? 'certas' : 'erradas',
          `${quem}: ${disse} e não ${retido}`,
          disse - retido,
        )
      }
    }
  }

  const meses = inteira ? 12 : 2
  const quantos = inteira ? 12 : 4
  for (let i = 0; i < quantos; i++)
    await contratar(i, i % 4 === 1, sorte.um(['2025-11-01', '2026-03-15', '2026-11-10']))
  for (let n = 0; n < meses; n++) {
    const mes = mesesDepois(primeiroMes, n)
    await trabalhar(mes)
    em(`${mesesDepois(mes, 1)}-01`, '06:00')
    await casa.rotina('faturarOMes')
    let dia = `${mesesDepois(mes, 1)}-02`
    while (diaDaSemana(dia) % 6 === 0) dia = somarDias(dia, 1)
    em(dia, '10:00')
    for (const acordo of acordos) if (acordo.medido) await medir(acordo, mes)
    await emitir()
    await conferir(mes)
  }
}

simular({ nome: 'clientes', comeca: COMECA, viver })
