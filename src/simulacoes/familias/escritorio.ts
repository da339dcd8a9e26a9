import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, mesesEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { gravarEncerramento, gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { type Casa, criarAtos, EMPRESA } from '../salarios/escritorio'
import { type Familia, feriasDesde, type Mudanca, turnosDe } from './verdade'

/* Quem registra, por onde as telas gravam. */

const adiantar =
  noServidor<typeof import('@/folha/adiantamento/servidor/gravarAdiantamento.funcao')>('gravarAdiantamento')

const POSTO = 'p'

/** Fecha pelo total que a recusa diz, se alguém o recebe. */
export async function pagarAdiantamento(competencia: Mes, empresaId = EMPRESA) {
  const pedido = { acao: 'fechar', competencia, empresaId, dataPagamento: `${competencia}-20` } as const
  try {
    await adiantar({ ...pedido, totalVistoCentavos: 1 })
  } catch (erro) {
    const { message } = erro as Error
    if (message.startsWith('Ninguém recebe adiantamento')) return
    const total = /agora é R\$\s?([\d.,]+)/.exec(message)?.[1]
    if (!total) throw erro
    await adiantar({ ...pedido, totalVistoCentavos: Number(total.replace(/\D/g, '')) })
  }
}

export async function abrirDp(casa: Casa, familias: readonly Familia[]) {
  await casa.gravar(`empresas/${EMPRESA}`, { nome: 'Guarda Certa', cnpj: '11222333000181' })
  await casa.gravar(`postos/${POSTO}`, { nome: 'Portaria', clienteId: 'c' })
  await casa.gravar('config/dp', { risco: { baseInsalubridade: 'minimo-nacional' } })
  const esperar = () => casa.servidor.gatilhos.esperar()
  const { mudarContrato } = criarAtos(
    casa,
    () => ({}),
    async () => {},
  )

  type ALancar = Omit<Parameters<typeof gravarLancamentos>[0][number], 'id' | 'funcionarioId' | 'empresaId'>

  async function lancar({ id: funcionarioId }: Familia, lancamento: ALancar) {
    const id = novoId()
    const daPessoa = { id, empresaId: EMPRESA, funcionarioId, funcionarioNome: funcionarioId }
    const { recusas } = await gravarLancamentos([{ ...daPessoa, ...lancamento }])
    if (recusas.length) throw new Error(`${funcionarioId}, ${lancamento.descricao}: ${recusas[0]!.erro}`)
    return id
  }

  const gratificacoes = new Map<string, string>()
  async function darGratificacao(f: Familia, competencia: Mes, valorCentavos: number) {
    const semFim = { descricao: 'Gratificação de função', recorrencia: { ate: null } }
    gratificacoes.set(f.id, await lancar(f, { natureza: 'gratificacao', competencia, valorCentavos, ...semFim }))
  }

  async function mudarGratificacao(f: Familia, { desde, valor }: { desde: Mes; valor: number }) {
    const atual = gratificacoes.get(f.id)
    if (atual) {
      const { recusas } = await gravarEncerramento(atual, desde, 'Mudou de função')
      if (recusas.length) throw new Error(`${f.id}, encerrar em ${desde}: ${recusas[0]!.erro}`)
      gratificacoes.delete(f.id)
    }
    if (valor) await darGratificacao(f, desde, valor)
  }

  function descontosDaFicha({ emprestimo, sindicato }: Familia): Funcionario['descontosRecorrentes'] {
    return [
      ...(emprestimo
        ? [
            {
              ...{ id: 'emprestimo', descricao: 'Empréstimo consignado', valorCentavos: emprestimo.valor },
              ...{ inicio: emprestimo.desde, parcelas: emprestimo.parcelas, ativo: true },
            },
          ]
        : []),
      ...(sindicato
        ? [
            {
              ...{ id: 'sindicato', descricao: 'Contribuição assistencial', valorCentavos: sindicato, ativo: true },
              ...{ sindical: true, autorizadoEm: '2026-01-02' },
            },
          ]
        : []),
    ]
  }

  async function admitir(f: Familia) {
    const { id, admissao, vinculo, salario, dependentes, filhos, insalubridade, periculosidade, adiantamento } = f
    const { gratificacao, divida, pensao, divisor, noite } = f
    await setItem('funcionarios', id, {
      ...{ nome: id, matricula: id, status: 'Ativo', empresaId: EMPRESA, cargo: 'Porteiro', admissao },
      ...{ vinculo: vinculo ?? 'CLT - Prazo Indeterminado', pontoDesde: [admissao, hoje()].sort()[1] },
      ...{ salarioCentavos: salario[0]!.valor, descontosRecorrentes: descontosDaFicha(f) },
      ...(dependentes && { dependentesIrrf: dependentes }),
      ...(filhos && { filhosSalarioFamilia: filhos.map(nascimento => ({ nascimento })) }),
      ...(insalubridade && { insalubridadePct: insalubridade }),
      ...(periculosidade && { adicionalPericulosidade: true }),
      ...(adiantamento && { adiantamentoQuinzenalPct: adiantamento }),
      ...(admissao < '2026-01-01' && { feriasEmAbertoDesde: feriasDesde(f), diasDeFeriasEmAberto: 30 }),
    })
    if (pensao)
      await updateItem('funcionarios', id, {
        pensaoAlimenticiaCentavos: pensao.valor,
        ...(pensao.desde > '2026-01' && { valeDesde: `${pensao.desde}-01` }),
      })
    const meioPeriodo = noite ? ['18:00', '23:00'] : ['08:00', '13:00']
    const [horaEntrada, horaSaida] = divisor ? meioPeriodo : ['08:00', '17:00']
    const jornada = { tipoJornada: '5x2', horaEntrada, horaSaida, intervaloMin: divisor ? 0 : 60 }
    await casa.gravar(`escalas/${id}`, { funcionarioId: id, postoId: POSTO, status: 'Ativo', ...jornada })
    if (gratificacao) await darGratificacao(f, gratificacao.desde, gratificacao.valor)
    const descontar = ({ desde, valor }: { desde: Mes; valor: number }, descricao: string, ate: Mes | null) =>
      lancar(f, {
        ...{ natureza: 'descontoAvulso', competencia: desde, valorCentavos: valor, descricao, recorrencia: { ate } },
      })
    if (divida) await descontar(divida, 'Celular que quebrou', divida.ate)
    if (pensao) await descontar(pensao, 'Pensão alimentícia', null)
  }

  const mudarSalario = ({ id }: Familia, { desde, valor, motivo, cargo }: Mudanca) =>
    mudarContrato(id, desde, { salarioCentavos: valor, ...(cargo && { cargo }) }, motivo === 'dissidio' || undefined)

  function faltar({ id: funcionarioId }: Familia, dia: Dia) {
    const form = { ...LANCAMENTO_EM_BRANCO, motivo: 'falta', de: dia, ate: dia }
    return gravarDias(diasDoLancamento(form, { funcionarioId, grupoId: `${funcionarioId}-${dia}` }))
  }

  async function licenciar({ id, licenca }: Familia) {
    const { motivo, inicio, fim } = licenca!
    const pedido = { inicio, fim, motivo }
    const resposta = await lancarEscalaZerada(
      { acao: 'zerar', loteId: novoId(), funcionarioIds: [id], pedido },
      async () => true,
    )
    if (resposta?.pulados.length) throw new Error(`${id}: ${resposta.pulados[0]!.texto}`)
  }

  const bateuAte = new Map<string, Dia>()
  /** As batidas até à véspera, que ainda não tinham chegado. */
  async function bater() {
    const banco = casa.banco.semGatilhos()
    const lote = banco.lote()
    const ate = somarDias(hoje(), -1)
    for (const f of familias) {
      const desde = bateuAte.get(f.id) ?? '2026-01-01'
      const turnos = mesesEntre(desde.slice(0, 7), ate.slice(0, 7)).flatMap(mes => turnosDe(f, mes))
      for (const { dia, entra, sai, almoco } of turnos) {
        if (dia < desde || dia > ate) continue
        const marcas = { Entrada: entra, ...(almoco && { 'Saída Almoço': 720, 'Retorno Almoço': 780 }), Saída: sai }
        for (const [tipo, minuto] of Object.entries(marcas)) {
          const data = new Date(Date.parse(`${dia}T00:00:00-03:00`) + minuto * 60_000).toISOString()
          const batida = { funcionarioId: f.id, postoId: POSTO, tipo, data, metodo: 'facial' }
          lote.gravar(`${casa.raiz}/pontos/${f.id}-${dia}-${tipo.replace(' ', '')}`, batida)
        }
      }
      bateuAte.set(f.id, hoje())
    }
    await banco.escrever(lote)
  }

  return { esperar, bater, admitir, mudarSalario, mudarGratificacao, faltar, licenciar, pagarAdiantamento }
}
