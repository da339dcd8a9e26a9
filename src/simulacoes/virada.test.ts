import { onTestFinished } from 'vitest'
import { apurarDeTeste } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Instrumento } from '@/convencoes/instrumentos'
import { convencao, ligadas, versoes } from '@/convencoes/regua/paraTestes'
import { aplicarLinhasPublicadas } from '@/data/base/fonte'
import { mesesEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { enxuto, marcarContracheques } from './familias/contracheques'
import type { Familia } from './familias/verdade'
import { simular, type Vida } from './paraTestes'
import { assinarOAcordo } from './reajuste'
import { ROTINAS_DO_DP } from './salarios/escritorio'
import { DE_2027, MINIMO_EM_2027, PUBLICADAS, TABELAS_EM_2027, tabelasEm } from './virada/leis'
import { publicar } from './virada/publicar'
import { sortearGente } from './virada/sortear'

/*
 * A virada do ano de uma empresa de vigilância que usa o sistema desde outubro: o mínimo e as tabelas mudam já com férias, folha e
 * acertos pagos, e o acordo de janeiro só se assina em março. Vive-se com MUNDO=virada; GENTE=120 muda quantos são.
 */

const COMECA = '2026-10-01'
const ACORDO = { assinado: '2027-03-15', desde: '2027-01-01', percentual: 7 }
const VIGILANCIA = 'Vigilância patrimonial'
const CLAUSULAS = { adicionais: { noturnoPercentual: 20, horaExtraComumPct: 50, horaExtraDomingoFeriadoPct: 100 } }

async function seguirConvencao({ gravar }: Vida['casa']) {
  await gravar('config/dp', { cargos: [{ nome: 'Porteiro', categoriaSindical: VIGILANCIA }], ...ligadas() })
  await gravar('postos/p', { uf: 'MG', municipio: 'Contagem' })
  const sindicato = { nome: 'Vigilantes', cnpj: '11444777000161', tipo: 'laboral', categoria: VIGILANCIA }
  await gravar('sindicatos/s', { ...sindicato, base: { uf: 'MG', municipios: [] } })
  const { id, ...dela } = convencao('cct', { sindicatoLaboralId: 's', dataBaseMes: 1, versoes: versoes(CLAUSULAS) })
  await gravar(`instrumentos/${id}`, dela)
}

async function viver(vida: Vida) {
  const { casa, balanco, sorte, inteira } = vida
  aplicarLinhasPublicadas([])
  onTestFinished(() => aplicarLinhasPublicadas([]))
  const gente = sortearGente(sorte, Number(process.env.GENTE ?? (inteira ? 40 : 12)))

  async function verOMinimo({ id, saida, salario }: Familia) {
    const { dia } = saida!
    if (salario.at(-1)!.valor >= tabelasEm(dia, hoje()).minimo) return
    const { abaixoDoMinimo } = await apurarDeTeste(casa.banco, id, dia)
    const resposta = abaixoDoMinimo.length ? 'abertas' : 'erradas'
    balanco.anotar('Saída pelo mínimo de antes', resposta, `${id}, saiu em ${dia}: ${abaixoDoMinimo}`)
  }

  const meses = mesesEntre(COMECA.slice(0, 7), '2027-04')
  const { marcar, dp, viverTudo } = await marcarContracheques(vida, gente, { meses, tabelasEm, aoSair: verOMinimo })
  await seguirConvencao(casa)
  for (let dia = somarDias(COMECA, 1); dia <= '2027-05-04'; dia = somarDias(dia, 1))
    marcar(dia, '08:40', async () => {
      for (const rotina of ROTINAS_DO_DP) await casa.rotina(rotina)
    })
  marcar(MINIMO_EM_2027, '08:00', () => publicar(casa, { 'folha.salario_minimo': DE_2027.minimo }))
  marcar(TABELAS_EM_2027, '08:00', () => publicar(casa, PUBLICADAS))

  marcar(ACORDO.assinado, '09:30', async () => {
    const [cct] = await casa.ler<Instrumento>('instrumentos')
    const clausulas = { ...CLAUSULAS, reajuste: { percentual: ACORDO.percentual } }
    const [nova] = versoes(clausulas, { id: 'nova', vigenteDe: ACORDO.desde, vigenteAte: '2027-12-31' })
    const { linhas, sairam } = await assinarOAcordo(casa, 'cct', [...cct!.versoes!, nova!])
    for (const f of gente) {
      const { id, admissao, saida, salario } = f
      const comEle = Math.round(salario[0]!.valor * (1 + ACORDO.percentual / 100))
      const mudanca = { desde: ACORDO.desde, sabe: hoje(), valor: comEle, motivo: 'dissidio' as const }
      const sobe = admissao < ACORDO.desde && comEle > salario.at(-1)!.valor
      if (!saida || saida.dia > hoje()) {
        const linha = linhas.find(um => um.id === id)
        const entra = linha?.situacao === 'entra' ? linha.novoCentavos : undefined
        const resposta = entra === (sobe ? comEle : undefined) ? 'certas' : 'erradas'
        if (sobe || entra) balanco.anotar('Reajuste', resposta, enxuto({ f, linha }))
        if (sobe) salario.push(mudanca)
        continue
      }
      // "Já saíram e têm direito ao reajuste: a diferença se paga em rescisão complementar."
      const tem = sairam.find(um => um.id === id)
      if (tem && !tem.soNoAviso && sobe) await dp.mudarSalario(f, mudanca)
    }
    marcar(somarDias(ACORDO.assinado, 2), '11:00', async () => {
      for (const { funcionarioId, dtDeslig, termo, mudouDepois } of await casa.ler<Rescisao>('rescisoes')) {
        const tem = sairam.find(({ id }) => id === funcionarioId)
        const [pago, dito] = [termo.liquidoCentavos, mudouDepois?.liquidoCentavos ?? termo.liquidoCentavos]
        const oQue = `${funcionarioId}, saiu em ${dtDeslig}: pagos ${formatarCentavos(pago)}, e diz ${formatarCentavos(dito)}`
        balanco.anotar('Termo depois do acordo', !tem || tem.soNoAviso || dito > pago ? 'certas' : 'erradas', oQue)
      }
    })
  })
  await viverTudo()
}

simular({ nome: 'Virada do ano', comeca: COMECA, viver, mundos: ['virada'], semComum: true })
