import { apurarDeTeste } from '@/afastamentos/rescisao/servidor/paraTestes'
import { diasDoMes, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lancarAusencia } from '../escalaEPonto'
import { naData, noContrato, prazoDoAcerto } from '../salarios/mundo'
import { PARCELAS_DO_13 } from '../salarios/pagamentos'
import {
  ACORDOS,
  AUMENTO,
  EMPRESAS,
  type Empresa,
  empresaNoMes,
  type Pessoa,
  pisoEm,
  postoDe,
  postoEm,
  UFS,
} from './mundo'
import type { Peca } from './peca'

/* O que acontece a cada uma, e o que se lhe paga, ao lado do que se lhe deve. */

/** "Com a convenção vencida e sem a nova: … prolongue o fim dela." */
async function prolongarAsVencidas({ prolongar }: Peca['escritorio'], mes: Mes) {
  const ultimo = diasDoMes(mes).at(-1)!
  for (const uf of UFS) if (ACORDOS[uf].desde <= ultimo && hoje() < ACORDOS[uf].sabe) await prolongar(uf, ultimo)
}

export async function marcarAsVidas({ casa, gente, escritorio, tesourarias, contas, marcar, comparar }: Peca) {
  const comeca = hoje()
  for (const pessoa of gente) {
    const { id, admissao, postos, faltas, ferias, saida } = pessoa
    const tesouraria = () => tesourarias.get(postoEm(pessoa, hoje(), hoje()).empresa)!
    if (admissao <= comeca) await escritorio.admitir(pessoa)
    else marcar(admissao, '09:00', () => escritorio.admitir(pessoa))
    for (const estada of postos.slice(1))
      marcar(estada.sabe, '10:00', async () => {
        const [antes, agora] = [postoEm(pessoa, somarDias(estada.desde, -1)), postoDe(estada.valor)]
        if (antes.empresa !== agora.empresa)
          await escritorio.mudarDeEmpresa(id, antes.empresa, agora.empresa, estada.desde)
        await tesouraria().comOsMesesReabertos(estada.desde, () => escritorio.transferir(pessoa, estada))
        await escritorio.mudarRota(pessoa, estada)
      })
    for (const umas of ferias)
      marcar(somarDias(umas.inicio, -33), '11:00', async () => {
        const feriasId = await tesouraria().marcarFerias(id, umas)
        marcar(somarDias(umas.inicio, -3), '11:00', async () => {
          const valores = await tesouraria().pagarFerias(id, feriasId)
          const devido = contas.get(id)!.pagarFerias(umas, hoje())
          comparar('Férias', pessoa, [valores.liquidoCentavos, devido.Férias], { devido, valores })
        })
      })
    if (saida)
      marcar(somarDias(saida.dia, 2), '14:00', async () => {
        const { convencaoVencida } = await apurarDeTeste(casa.banco, id, saida.dia)
        if (convencaoVencida.length) await prolongarAsVencidas(escritorio, saida.dia.slice(0, 7))
        const { liquidoCentavos, verbas } = await tesouraria().acertar(id, saida)
        const devido = contas.get(id)!.acerto(hoje(), prazoDoAcerto(saida))
        const termo = Object.fromEntries(verbas.map(verba => [verba.id, verba.centavos]))
        comparar('Acerto', pessoa, [liquidoCentavos, devido.Acerto], { devido, termo }, 16)
      })
    for (const dia of faltas) marcar(somarDias(dia, 1), '10:00', () => lancarAusencia(id, 'falta', dia))
  }
}

/** Assina-se cada acordo, e sobe o salário de quem a prévia marca. De quem ela não marca, responde os que manda acertar à mão. */
export function marcarOsAcordos({ meses, porId, escritorio, balanco, marcar, comparar }: Peca) {
  const aMao = new Set<string>()
  for (const uf of UFS) {
    const { sabe, desde: dataBase } = ACORDOS[uf]
    if (sabe.slice(0, 7) > meses.at(-1)!) continue
    marcar(sabe, '15:00', async () => {
      const reajuste = await escritorio.reajustar(uf)
      for (const { id } of reajuste.aMao) aMao.add(id)
      for (const { id, situacao, novoCentavos, pedido, trava } of reajuste.linhas) {
        const pessoa = porId.get(id)!
        if (situacao !== 'entra') {
          const falta = naData(pessoa.salario, hoje(), hoje()) < pisoEm(pessoa, hoje(), hoje())
          balanco.anotar('Reajuste', falta ? 'erradas' : 'certas', `${id}, ${uf}: ${situacao} ${trava}`)
          continue
        }
        const antes = naData(pessoa.salario, somarDias(dataBase, -1), hoje())
        const certo = Math.round(antes * (1 + AUMENTO / 100))
        comparar('Reajuste', pessoa, [novoCentavos, certo], { uf, pedido }, 1)
        pessoa.salario.push({ desde: pedido!.dtEf ?? pedido!.aPartirDe, sabe: hoje(), valor: novoCentavos })
      }
    })
  }
  return aMao
}

export function marcarAsFolhas(peca: Peca, aMao: ReadonlySet<string>) {
  const { casa, meses, gente, escritorio, tesourarias, contas, balanco, marcar, comparar } = peca

  /** "Abaixo do piso da convenção": sobe-se a ficha, do dia em que chegou ao posto. */
  async function subirAosPisos(mes: Mes, empresa: Empresa) {
    for (const dito of (await casa.aConferir(mes, empresa))['abaixo-do-piso'] ?? []) {
      const pessoa = gente.find(({ id }) => dito.includes(id))!
      const valor = Number(/piso de R\$\s?([\d.,]+)/.exec(dito)![1]!.replace(/\D/g, ''))
      if (naData(pessoa.salario, hoje(), hoje()) >= valor) {
        balanco.anotar('Piso', 'acusacoes', `${dito}, ${hoje()}`)
        continue
      }
      const chegou = pessoa.postos.filter(um => um.desde && um.sabe <= hoje()).map(um => um.desde)
      const desde = chegou.find(dia => dia.startsWith(mes)) ?? chegou.at(-1) ?? `${mes}-01`
      await escritorio.mudarContrato(pessoa.id, desde, { salarioCentavos: valor })
      pessoa.salario.push({ desde, sabe: hoje(), valor })
    }
  }

  function conferirOPiso(pessoa: Pessoa, mes: Mes) {
    const dias = diasDoMes(mes).filter(dia => noContrato(pessoa, dia))
    const abaixo = dias.filter(dia => naData(pessoa.salario, dia, hoje()) < pisoEm(pessoa, dia, hoje()))
    const resposta = !abaixo.length ? 'certas' : aMao.has(pessoa.id) ? 'abertas' : 'erradas'
    if (dias.length) balanco.anotar('Piso', resposta, `${pessoa.id}, ${mes}: ${abaixo.length} dias desde ${abaixo[0]}`)
  }

  const refeicoes = new Map(gente.map(({ id }) => [id, { paga: 0, devida: 0 }]))
  for (const mes of meses)
    marcar(`${proximaCompetencia(mes)}-02`, '15:00', async () => {
      for (const empresa of EMPRESAS) {
        if ((await casa.aConferir(mes, empresa))['convencao-vencida']) await prolongarAsVencidas(escritorio, mes)
        await subirAosPisos(mes, empresa)
        const { linhas } = await tesourarias.get(empresa)!.fecharFolha(mes, `${proximaCompetencia(mes)}-05`)
        for (const pessoa of gente) {
          if (empresaNoMes(pessoa, mes) !== empresa || pessoa.admissao.slice(0, 7) > mes) continue
          conferirOPiso(pessoa, mes)
          if (pessoa.saida && pessoa.saida.dia.slice(0, 7) <= mes) continue
          const r = linhas.find(({ funcionarioId }) => funcionarioId === pessoa.id)?.r
          const devido = contas.get(pessoa.id)!.folha(mes, hoje())
          const { g, base, abono, INSS, IRRF, FGTS, daFicha } = devido
          const [conducao, refeicao] = [r?.descontoVT ?? 0, r?.descontoVR ?? 0]
          for (const [assunto, pago, certo] of [
            ['Salário', r?.salarioBase, g.salario],
            ['Insalubridade', r?.insalubridade, g.insalubridade],
            ['Hora extra', (r?.horaExtra ?? 0) + (r?.dsrHoraExtra ?? 0), g.extra],
            ['INSS', r?.inss, INSS],
            ['IRRF', r?.irrf, IRRF],
            ['FGTS', r?.fgts, FGTS],
            ['Líquido', r?.liquido, base + abono - INSS - IRRF - conducao - refeicao - daFicha],
          ] as const)
            comparar(assunto, pessoa, [pago ?? 0, certo], { mes, devido, r: { ...r, lugar: 0, explicacao: 0 } }, 12)
          // No mês em que muda, desconta-se pela condução do último posto: nota-se em quem quase não trabalhou.
          if (!pessoa.postos.some(um => um.desde.startsWith(mes)))
            comparar('VT descontado', pessoa, [conducao, g.vt], { mes })
          // A parte da refeição é a do sindicato do último posto; a conta corrente acerta-a com o crédito, dois meses depois. A do
          // aumento de que só se soube no mês seguinte não se cobra.
          const partes = refeicoes.get(pessoa.id)!
          partes.paga += refeicao
          partes.devida += g.parteDaRefeicao
          if (mes === meses.at(-1) && pessoa.postos.at(-1)!.desde < somarDias(`${mes}-01`, -40))
            comparar('VR descontado', pessoa, [partes.paga, partes.devida], {}, 350)
        }
      }
    })

  for (const { parcela, dia, pagaEm } of PARCELAS_DO_13.filter(um => meses.includes(um.dia.slice(0, 7))))
    marcar(dia, '16:00', async () => {
      for (const empresa of EMPRESAS) {
        const linhas = await tesourarias.get(empresa)!.fecharParcela(2026, parcela, pagaEm)
        for (const pessoa of gente) {
          // A ficha de quem já se transferiu para depois de amanhã é da empresa nova.
          const naFicha = postoDe(pessoa.postos.findLast(um => um.sabe <= dia)!.valor).empresa
          if (naFicha !== empresa || pessoa.admissao > dia) continue
          // Quem saiu na véspera, e só depois se soube, ainda a recebe.
          if (pessoa.saida && somarDias(pessoa.saida.dia, 2) <= dia) continue
          const linha = linhas.find(({ funcionarioId }) => funcionarioId === pessoa.id)
          const devido: Record<string, unknown> = contas.get(pessoa.id)![parcela](hoje())
          for (const [assunto, pago = 0] of [
            ['13º, 1ª parcela', linha?.primeiraParcelaCentavos],
            ['13º, 2ª parcela', linha?.segundaParcelaCentavos],
            ['FGTS do 13º', linha?.fgtsCentavos],
          ] as const)
            if (assunto in devido) comparar(assunto, pessoa, [pago, devido[assunto] as number], { devido, linha })
        }
      }
    })
}
