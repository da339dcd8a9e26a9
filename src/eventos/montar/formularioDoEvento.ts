import type { Dia } from '@/data/calendario/dias'
import { avisoDeValoresFaltando } from '../noite/contasDaNoite'
import { valor } from '../noite/valores'
import type { Escalado, Evento, LocalDeEvento, ModeloDeEquipe, ModoDeConvite, PrecoDeEvento, Vaga } from '../tipos'

/** O que o formulário muda de uma noite. */
const CAMPOS_DO_FORMULARIO = [
  ...(['nome', 'localId', 'data', 'horaChegada', 'horaInicio', 'horaFim', 'horaLiberaSaida'] as const),
  ...(['modoConvite', 'vagas', 'escalados', 'materiais', 'observacoes', 'descricaoConvite'] as const),
] as const

export type FormularioDoEvento = Required<Pick<Evento, (typeof CAMPOS_DO_FORMULARIO)[number]>>

export const vagaVazia = (): Vaga => ({
  funcao: '',
  quantidade: 0,
  diariaCentavos: 0,
  cobradoCentavos: 0,
  refeicaoCentavos: 0,
  comissaoCentavos: 0,
})

/** Noutro dia, a resposta que a pessoa deu já não vale. */
export const convidarDeNovo = (escalado: Escalado): Escalado => {
  const { substituidoPorNome, substituiuPrestadorId, substituiuNome, entrouPorVagaAberta, autorizacao, ...resto } =
    escalado
  const { incluidoForaDaHora, viaLink, escaladoNoApp, ...pessoa } = resto
  return { ...pessoa, confirmacao: 'pendente', convidadoEm: null, respondidoEm: null, motivoRecusa: null }
}

export function formularioDoEvento(evento: Evento | null, hoje: Dia, copia = false): FormularioDoEvento {
  const modoConvite: ModoDeConvite = evento?.modoConvite === 'disponibilidade' ? 'disponibilidade' : 'confirmacao'
  return {
    nome: copia ? `${evento?.nome || 'Evento'} (cópia)` : (evento?.nome ?? ''),
    localId: evento?.localId ?? '',
    data: (!copia && evento?.data) || hoje,
    horaChegada: evento?.horaChegada ?? '',
    horaInicio: evento?.horaInicio ?? '',
    horaFim: evento?.horaFim ?? '',
    horaLiberaSaida: evento?.horaLiberaSaida ?? '',
    modoConvite,
    vagas: evento?.vagas?.length ? evento.vagas : [vagaVazia()],
    // Quem saiu pela porta já não se convida para a cópia.
    escalados: copia
      ? (evento?.escalados ?? []).filter(e => !e.substituidoPorNome).map(convidarDeNovo)
      : (evento?.escalados ?? []),
    materiais: evento?.materiais ?? [],
    observacoes: evento?.observacoes ?? '',
    descricaoConvite: evento?.descricaoConvite ?? '',
  }
}

export const vagasParaGravar = (vagas: readonly Vaga[]): Vaga[] => vagas.filter(v => valor(v.quantidade) > 0)

export const valoresQueFaltam = (vagas: readonly Vaga[]): string | null => {
  const funcoesSem = (campo: 'diariaCentavos' | 'cobradoCentavos') => [
    ...new Set(vagas.filter(v => !(valor(v[campo]) > 0)).map(v => v.funcao || 'uma função')),
  ]
  return avisoDeValoresFaltando({ semDiaria: funcoesSem('diariaCentavos'), semCobrado: funcoesSem('cobradoCentavos') })
}

const HORA = /^([01]\d|2[0-3]):[0-5]\d$/

/** O que impede de salvar, na ordem em que se diz. A página mostra; o servidor recusa pelo mesmo motivo. */
export function errosDoEvento(form: FormularioDoEvento, temLocal: (id: string) => boolean) {
  const vagas = vagasParaGravar(form.vagas)
  const horas = [form.horaChegada, form.horaInicio, form.horaFim, form.horaLiberaSaida]
  return {
    localId: !temLocal(form.localId) && 'Escolha o local do evento.',
    vagas:
      (!vagas.some(v => v.funcao.trim()) && 'Defina ao menos uma vaga (função + quantidade).') ||
      (vagas.some(v => !v.funcao.trim()) && 'Diga a função de cada vaga.'),
    horaInicio:
      (!!(form.horaFim || form.horaLiberaSaida) &&
        !form.horaInicio &&
        'Preencha o horário de INÍCIO — sem ele o sistema não sabe se "fim 04:00" é da madrugada seguinte.') ||
      (horas.some(h => h && !HORA.test(h)) && 'Confira os horários: cada um se escreve como 22:00.'),
    valores: valoresQueFaltam(vagas),
  }
}

/** Quantas pessoas de uma linha da tabela de preços: a vaga nasce, muda ou some com o número. */
export function definirQuantidadeDaVaga(vagas: readonly Vaga[], preco: PrecoDeEvento, digitado: unknown): Vaga[] {
  const quantidade = Math.max(0, Math.floor(Number(digitado) || 0))
  const onde = vagas.findIndex(v => v.funcao === preco.funcao && valor(v.diariaCentavos) === preco.diariaCentavos)
  const { funcao, diariaCentavos, cobradoCentavos } = preco
  const valores = {
    cobradoCentavos,
    refeicaoCentavos: valor(preco.refeicaoCentavos),
    comissaoCentavos: valor(preco.comissaoCentavos),
  }
  if (onde >= 0)
    return quantidade ? vagas.with(onde, { ...vagas[onde]!, quantidade, ...valores }) : vagas.toSpliced(onde, 1)
  if (!quantidade) return [...vagas]
  const comValor = vagas.filter(v => valor(v.diariaCentavos) || valor(v.cobradoCentavos))
  return [...comValor, { funcao, quantidade, diariaCentavos, ...valores }]
}

export const quantidadeDoPreco = (vagas: readonly Vaga[], preco: PrecoDeEvento): number =>
  valor(vagas.find(v => v.funcao === preco.funcao && valor(v.diariaCentavos) === preco.diariaCentavos)?.quantidade)

/** As linhas de preço de uma casa: as do contratante dela e, para as outras funções, as que valem para todos. */
export function precosDaCasa(precos: readonly PrecoDeEvento[], clienteId: string | null | undefined) {
  const ativos = precos.filter(p => p.ativo)
  const proprios = clienteId ? ativos.filter(p => p.clienteId === clienteId) : []
  const jaTem = new Set(proprios.map(p => p.funcao))
  return { proprios, padrao: ativos.filter(p => !p.clienteId && !jaTem.has(p.funcao)) }
}

/**
 * As vagas que se cobram por um preço que não está na tabela da casa, cada uma com o que lá está. Numa noite guardada, ele é o que se
 * combinou com o contratante dela; numa nova, as vagas podem trazer o de outra casa, ou o de antes de a tabela mudar: vêm de uma
 * cópia, ou de um modelo.
 */
export function vagasPorConferir(
  guardada: Pick<Evento, 'clienteId'> | null,
  casa: Pick<LocalDeEvento, 'clienteId'> | undefined,
  vagas: readonly Vaga[],
  precos: readonly PrecoDeEvento[],
): ReadonlyMap<Vaga, PrecoDeEvento> {
  if (!casa || (guardada && (!guardada.clienteId || guardada.clienteId === casa.clienteId))) return new Map()
  const { proprios, padrao } = precosDaCasa(precos, casa.clienteId)
  return new Map(
    vagasParaGravar(vagas).flatMap(vaga => {
      const daFuncao = [...proprios, ...padrao].filter(({ funcao }) => funcao === vaga.funcao)
      if (daFuncao.some(({ cobradoCentavos }) => cobradoCentavos === valor(vaga.cobradoCentavos))) return []
      // A diária combinada fica: é a linha que a paga que diz quanto se cobra.
      const daDiaria = daFuncao.filter(({ diariaCentavos }) => diariaCentavos === valor(vaga.diariaCentavos))
      const linhas = daDiaria.length ? daDiaria : daFuncao
      const igual = linhas.find(({ rotulo }) => rotulo === (vaga.rotulo ?? '')) ?? linhas[0]
      return igual ? [[vaga, igual] as const] : []
    }),
  )
}

/** O que se cobra passa a ser o da tabela; o que se combinou com as pessoas fica. */
export const cobrarPelaTabela = (vagas: readonly Vaga[], fora: ReadonlyMap<Vaga, PrecoDeEvento>): Vaga[] =>
  vagas.map(vaga => {
    const preco = fora.get(vaga)
    if (!preco) return vaga
    const { cobradoCentavos, refeicaoCentavos, comissaoCentavos } = preco
    return {
      ...vaga,
      cobradoCentavos,
      refeicaoCentavos: valor(refeicaoCentavos),
      comissaoCentavos: valor(comissaoCentavos),
    }
  })

/** Quem tem na escala uma diária diferente da que a vaga paga. */
export function diariasForaDaVaga(vagas: readonly Vaga[], escalados: readonly Escalado[]) {
  return escalados.flatMap(escalado => {
    const vaga = vagas.find(v => v.funcao === escalado.funcao && valor(v.quantidade) > 0 && valor(v.diariaCentavos) > 0)
    const daVaga = valor(vaga?.diariaCentavos)
    return daVaga && valor(escalado.diariaCentavos) !== daVaga ? [{ escalado, daVaga }] : []
  })
}

export const aplicarModelo = (form: FormularioDoEvento, modelo: ModeloDeEquipe): FormularioDoEvento => ({
  ...form,
  vagas: modelo.vagas,
  materiais: modelo.materiais ?? [],
  horaInicio: modelo.horaInicio ?? form.horaInicio,
  horaFim: modelo.horaFim ?? form.horaFim,
  horaChegada: modelo.horaChegada ?? form.horaChegada,
  horaLiberaSaida: modelo.horaLiberaSaida ?? form.horaLiberaSaida,
})
