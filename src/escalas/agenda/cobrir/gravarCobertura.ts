import { tipoDeVinculo } from '@/cadastro/vinculo'
import { diaBr } from '@/data/calendario/textos'
import { gravarEmLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { primeiroNome } from '@/data/texto/basico'
import { classeDoErro } from '@/sessao/erros/classes'
import type { DescansoNoLote } from '../../conferir/conflitoDaNoite'
import type { CoberturaDoTurno } from '../../tipos'
import { autoria } from '../dia/gravarNoDia'
import { SEM_CARGO } from '../efetivo'
import { itemDoTurno, publicadoAgora, TURNOS_POR_GRAVACAO } from '../gravarTurnos'
import { type AlvoDaCobertura, diasLivres, type VidaDaPessoa } from './conferenciaDaCobertura'

const BARRADA =
  'O servidor recusou a cobertura. Se a tela não mostra nenhuma trava, a pessoa pode ter horas ou ausência num posto que você não vê: peça a quem vê todos os postos. Nada foi gravado.'

interface Cobertura {
  escolhidos: readonly VidaDaPessoa[]
  alvo: AlvoDaCobertura
  /** Sem ela, vale o cargo de cada um. */
  funcao: string
  cobre: Omit<CoberturaDoTurno, 'grupoId'> | null
  /** Os empregados recebem estes dias como diária. */
  comoDiaria: boolean
  descansos: readonly DescansoNoLote[]
}

export async function gravarCobertura({ escolhidos, alvo, funcao, cobre, comoDiaria, descansos }: Cobertura) {
  const { postoId, horario } = alvo
  const { nome: porNome, em } = autoria()
  const comum = {
    ...publicadoAgora(),
    origem: 'avulso' as const,
    ...(cobre && { cobre: { ...cobre, grupoId: novoDocumento('turnos').id } }),
  }
  const itens = escolhidos.flatMap(vida => {
    const { id: funcionarioId, nome, cargo } = vida.pessoa
    const vinculo = tipoDeVinculo(vida.pessoa)
    const quem = { funcionarioId, nome, horario, funcao: funcao || cargo?.trim() || SEM_CARGO }
    return diasLivres(vida, alvo).map(data => {
      const curto = descansos.find(({ id, dia }) => id === funcionarioId && dia === data)
      const item = itemDoTurno({ postoId, data }, quem, {
        ...comum,
        vinculo,
        ...(comoDiaria && vinculo === 'clt' && { avisoClt: true }),
        ...(curto && { cienteDoDescanso: { porNome, em, texto: curto.texto } }),
      })
      return { ...item, criar: true }
    })
  })
  if (itens.length > TURNOS_POR_GRAVACAO)
    throw new Error(`São ${itens.length} turnos de uma vez: escale menos pessoas, ou menos dias.`)
  await gravarEmLote(itens).catch(erro => {
    throw classeDoErro(erro) === 'permission-denied' ? new Error(BARRADA) : erro
  })

  const nomes = escolhidos.map(({ pessoa }) => primeiroNome(pessoa.nome)).join(', ')
  const quando = alvo.dias.length > 1 ? `em ${itens.length} turno(s)` : `de ${diaBr(alvo.dias[0])}`
  const pulados = escolhidos.length * alvo.dias.length - itens.length
  const jaTinha = pulados ? ` ${pulados} dia(s) ficaram de fora: a pessoa já trabalha neste posto neles.` : ''
  return `${nomes} ${escolhidos.length > 1 ? 'entraram' : 'entrou'} na escala ${quando}.${jaTinha}`
}
