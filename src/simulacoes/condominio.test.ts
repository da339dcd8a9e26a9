import { motivoSugerido } from '@/afastamentos/rescisao/apurarAcerto'
import { diaDaSemana, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Extra } from '@/escalas/tipos'
import { cadastrar, DIARIA } from './condominio/escritorio'
import { AUMENTO, CONDOMINIOS, criarCondominios, papeisDe, postoDe } from './condominio/mundo'
import { conferirAsVagas } from './condominio/vagas'
import { contasDe } from './condominio/verdade'
import { baterPonto, cobrir, lerFicha } from './escalaEPonto'
import { criarAgenda, simular, type Vida } from './paraTestes'
import { criarAtos, ROTINAS_DO_DP } from './salarios/escritorio'
import { prazoDoAcerto, type Vida as VidaDeAlguem } from './salarios/mundo'
import { abrirTesouraria, PARCELAS_DO_13 } from './salarios/pagamentos'

/*
 * Um ano de três condomínios que empregam a sua gente, sem contrato nenhum: salários, férias, 13º e acertos ao lado da lei, as vagas da
 * Agenda ao lado de quem não veio, e as diárias de quem veio no lugar. Vive-se com MUNDO=condominio.
 */

const COMECA = '2026-01-01'

const emInteiros = (dados: object) => JSON.stringify(dados, (_, v) => (typeof v === 'number' ? Math.round(v) : v))

async function viver(vida: Vida) {
  const { casa, sorte, balanco, inteira } = vida
  const ate = inteira ? '2026-12-31' : '2026-02-28'
  const { gente, diarias } = criarCondominios(sorte, { de: COMECA, ate })
  await cadastrar(casa, gente)
  const contas = new Map(gente.map(um => [um.id, contasDe(um)]))
  const tesourarias = new Map(CONDOMINIOS.map(empresaId => [empresaId, abrirTesouraria(casa, { empresaId })]))
  const atos = criarAtos(
    casa,
    () => ({}),
    async (_, gravar) => void (await gravar()),
  )
  const agenda = criarAgenda(casa)
  const marcar: typeof agenda.marcar = (dia, hora, fazer) =>
    agenda.marcar(dia, hora, async () => {
      await fazer()
      await casa.servidor.gatilhos.esperar()
    })

  /** `devido` traz, além do valor de cada assunto pago, as contas que o explicam. */
  function comparar(quem: string, devido: object, pago: Record<string, number | undefined>, como: object) {
    for (const [assunto, centavos = 0] of Object.entries(pago)) {
      const certo = (devido as Record<string, number>)[assunto]!
      const bate = Math.abs(certo - centavos) <= (assunto === 'Acerto' ? 10 : 5)
      const valores = `${formatarCentavos(centavos)} em vez de ${formatarCentavos(certo)}`
      const oQue = `${quem}, ${hoje()}: ${valores}; devido ${emInteiros(devido)}; pago ${emInteiros(como)}`
      balanco.anotar(assunto, bate ? 'certas' : 'erradas', oQue, bate ? 0 : certo - centavos)
    }
  }

  for (let dia = somarDias(COMECA, 1); dia <= somarDias(ate, 2); dia = somarDias(dia, 1))
    marcar(dia, '08:40', async () => {
      const ontem = somarDias(dia, -1)
      await baterPonto(
        casa,
        gente.flatMap(um =>
          um.turnos.flatMap(({ dia: quando, entrada, saida, almoco }) => {
            const aMeio = almoco && { 'Saída Almoço': almoco[0], 'Retorno Almoço': almoco[1] }
            const marcas = { Entrada: entrada, ...aMeio, Saída: saida }
            return quando === ontem ? { funcionarioId: um.id, postoId: postoDe(um), dia: ontem, marcas } : []
          }),
        ),
      )
      for (const rotina of ROTINAS_DO_DP) await casa.rotina(rotina)
    })

  for (const um of gente) {
    const { id, ferias, saida } = um
    const tesouraria = tesourarias.get(um.condominio)!
    const ausencias = papeisDe(um).map((papel, doenca) => ({
      ...papel,
      atestado: { sabe: somarDias(papel.de, 1), doenca },
    }))
    for (const fora of ausencias)
      marcar(fora.atestado.sabe, '10:00', () => atos.lancarAtestado({ id, ausencias } as unknown as VidaDeAlguem, fora))
    if ((saida?.dia ?? ate) >= AUMENTO)
      marcar(AUMENTO, '10:00', () => atos.mudarContrato(id, AUMENTO, { salarioCentavos: um.salario[1] }))
    for (const umas of ferias)
      marcar(somarDias(umas.inicio, -32), '11:00', async () => {
        const feriasId = await tesouraria.marcarFerias(id, umas)
        marcar(somarDias(umas.inicio, -3), '11:00', async () => {
          const valores = await tesouraria.pagarFerias(id, feriasId)
          comparar(id, contas.get(id)!.pagarFerias(umas, hoje()), { Férias: valores.liquidoCentavos }, valores)
        })
      })
    if (saida)
      marcar(somarDias(saida.dia, 2), '14:00', async () => {
        const sugerido = motivoSugerido(await lerFicha(casa, id), saida.dia)
        const aTermo = [sugerido, saida.motivo].filter(motivo => motivo === 'termino-experiencia')
        balanco.anotar('Motivo da saída', aTermo.length === 1 ? 'erradas' : 'certas', `${id}: ${sugerido}`)
        const { liquidoCentavos, verbas } = await tesouraria.acertar(id, saida)
        const termo = Object.fromEntries(verbas.map(verba => [verba.id, verba.centavos]))
        const devido = contas.get(id)!.acerto(hoje(), prazoDoAcerto(saida))
        comparar(`${id}, ${saida.motivo}`, devido, { Acerto: liquidoCentavos }, termo)
      })
  }
  for (const { dia, quem, noLugarDe } of diarias)
    marcar(dia, '10:30', async () => {
      const { horaEntrada: entrada, horaSaida: saida } = noLugarDe.papel
      const lugar = { postoId: postoDe(noLugarDe), dias: [dia], entrada, saida }
      const foi = await cobrir(casa, quem, lugar, { noLugarDe: noLugarDe.id, motivo: 'atestado' })
      balanco.anotar('Cobertura aceita', foi ? 'certas' : 'abertas', `${quem} no lugar de ${noLugarDe.id}, ${dia}`)
    })
  for (let dia = COMECA; dia <= ate; dia = somarDias(dia, 1))
    if (diaDaSemana(dia) === 1) marcar(dia, '12:00', () => conferirAsVagas(vida, gente, dia))

  for (const mes of mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7)))
    marcar(`${proximaCompetencia(mes)}-02`, '15:00', async () => {
      for (const [condominio, tesouraria] of tesourarias) {
        const { linhas } = await tesouraria.fecharFolha(mes, `${proximaCompetencia(mes)}-05`)
        for (const { id, saida, condominio: seu } of gente) {
          if (seu !== condominio || (saida && saida.dia.slice(0, 7) <= mes)) continue
          const r = linhas.find(({ funcionarioId }) => funcionarioId === id)?.r
          const devido = contas.get(id)!.folha(mes, hoje())
          const { base, abono, INSS, IRRF } = devido
          const pago = { Líquido: r?.liquido, INSS: r?.inss, IRRF: r?.irrf, FGTS: r?.fgts }
          comparar(id, { ...devido, Líquido: base + abono - INSS - IRRF }, pago, { ...r, lugar: 0, explicacao: 0 })
        }
      }
    })
  for (const { parcela, dia, pagaEm } of inteira ? PARCELAS_DO_13 : [])
    marcar(dia, '16:00', async () => {
      for (const [condominio, tesouraria] of tesourarias) {
        const linhas = await tesouraria.fecharParcela(2026, parcela, pagaEm)
        for (const { id, saida, condominio: seu } of gente) {
          if (seu !== condominio || (saida && somarDias(saida.dia, 2) <= dia)) continue
          const linha = linhas.find(({ funcionarioId }) => funcionarioId === id)
          const pago =
            parcela === 'primeira'
              ? { '13º, 1ª parcela': linha?.primeiraParcelaCentavos }
              : { '13º, 2ª parcela': linha?.segundaParcelaCentavos }
          comparar(id, contas.get(id)![parcela](hoje()), pago, { ...linha })
        }
      }
    })
  await agenda.viverTudo()

  const extras = await casa.ler<Extra>('extras')
  for (const { dia, quem } of diarias) {
    const extra = extras.find(({ data, funcionarioId }) => data === dia && funcionarioId === quem)
    const porPagar = extra?.status === 'a_pagar' ? extra.valorCentavos! : 0
    comparar(`${quem}, ${dia}`, { Diária: DIARIA }, { Diária: porPagar }, { ...extra })
  }
}

simular({ nome: 'Condomínios sem contrato', comeca: COMECA, viver, mundos: ['condominio'], semComum: true })
