/*
 * Supplies the cell props for each saved statement. Opening one either enters a session that
 * already exists or asks the service to import it again; the outcome is kept in state under the
 * statement's id, and the cell's progress is worked out from it on the next render. Statements
 * that come back fully done also set the period of titles to load, against which their progress is
 * then measured.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { servicoDeConciliacao } from '../casar/servicoDeConciliacao'
import { useTitulos } from '../casar/useTitulos'
import type { ExtratoImportado } from '../tipos'
import {
  type Abertura,
  acaoDoExtratoGuardado,
  type FonteDoAndamento,
  fonteDoAndamento,
  progressoDoArquivo,
} from './andamento'
import { relerExtratoGuardado } from './arquivoDoExtrato'
import type { Conciliacao } from './useConciliacao'

export type ExtratosGuardados = ReturnType<typeof useExtratosGuardados>

export function useExtratosGuardados({ ator, contas, sessoes, faltamSessoes, entrar }: Conciliacao) {
  const notificar = useToast()
  const [aberturas, setAberturas] = useState<Readonly<Record<string, Abertura | undefined>>>({})
  // Only statements reopened as 'tudo-feito' contribute days. The sort is plain text order, so the
  // first and last items bound the period; with none reopened, both bounds are undefined.
  const diasConferidos = Object.values(aberturas)
    .flatMap(abertura => (abertura?.estado === 'tudo-feito' ? abertura.extrato.transacoes : []))
    .map(({ data }) => data)
    .sort()
  const titulos = useTitulos({ de: diasConferidos[0], ate: diasConferidos.at(-1) })
  const contaDe = ({ contaId }: ExtratoImportado) => contas.find(({ id }) => id === contaId)

  async function reabrir(guardado: ExtratoImportado): Promise<Abertura | undefined> {
    if (!contaDe(guardado)) throw new Error('a conta deste extrato não existe mais em Contas & Saldos')
    if (!guardado.arquivoUrl) throw new Error('o arquivo deste extrato não foi guardado')
    const { sessaoId, mensagem } = await servicoDeConciliacao.importar({ extratoId: guardado.id })
    // The undefined returned here reaches marcar, which clears the 'abrindo' mark once the user is
    // sent into the session.
    if (sessaoId) return void entrar(sessaoId, { tom: 'info', texto: mensagem })
    notificar(mensagem)
    return { estado: 'tudo-feito', extrato: await relerExtratoGuardado(guardado) }
  }

  async function abrirExtratoGuardado(guardado: ExtratoImportado) {
    const acao = acaoDoExtratoGuardado(guardado, sessoes)
    if (acao.tipo === 'continuar' || (acao.tipo === 'ver' && !acao.podeRetomar)) return entrar(acao.sessaoId)
    const marcar = (abertura?: Abertura) => setAberturas(atuais => ({ ...atuais, [guardado.id]: abertura }))
    marcar({ estado: 'abrindo' })
    await reabrir(guardado).then(marcar, erro => {
      const motivo = motivoDoErro(erro)
      marcar({ estado: 'falhou', motivo })
      // A célula de quem já tem fila continua mostrando a fila.
      if (acao.tipo === 'ver') notificar(`Não consegui abrir: ${motivo}.`, 'error')
    })
  }

  function andamentoDe(guardado: ExtratoImportado): FonteDoAndamento {
    // While titles are loading or failed, the callback gives null instead of measuring progress
    // against an incomplete list.
    const andamento = fonteDoAndamento(guardado, sessoes, aberturas[guardado.id], ({ transacoes }) =>
      titulos.carregando || titulos.erro
        ? null
        : progressoDoArquivo({ ...titulos, transacoes, conta: contaDe(guardado) }),
    )
    // With sessions missing, finding no queue proves nothing, so the cell says 'por-saber' instead
    // of 'sem-fila'.
    return andamento.fonte === 'sem-fila' && faltamSessoes ? { fonte: 'por-saber' } : andamento
  }

  /** As propriedades de `AndamentoDoExtrato` para um extrato guardado. */
  const celulaDe = (guardado: ExtratoImportado) => ({
    andamento: andamentoDe(guardado),
    conta: guardado.contaApelido,
    aoEntrar: (sessaoId: string) => entrar(sessaoId),
    aoAbrir: ator ? () => void abrirExtratoGuardado(guardado) : undefined,
  })

  return { celulaDe }
}
