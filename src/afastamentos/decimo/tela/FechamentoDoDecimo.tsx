/*
 * Shows one company's 13º closing as two side-by-side steps, with the notes and warnings that go
 * with them. Each step is derived from `conta` by `passoDaParcela`, using the people marked for
 * that instalment, and is recomputed when the account, the company or a choice changes. Closing
 * and reopening go through `useFecharDecimo`, whose `gravando` value locks both steps at once.
 * Reopening takes two stages: a step's button only opens the window, and the write happens when a
 * reason is confirmed there. After a successful reopening the account is calculated again.
 */
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { impedimentoDeFechar, PARCELAS_DO_DECIMO, type ParcelaDoDecimo } from '@/folha/decimo/decimoFechado'
import { NADA_ESCOLHIDO } from '@/folha/fechamento/escolhaDaReaberta'
import { useAuth } from '@/sessao/contexto'
import { podeFecharODecimo } from '@/sessao/permissoes/direitos'
import { passoDaParcela } from '../passoDaParcela'
import { diaSugeridoDoDecimo } from '../prazosDoDecimo'
import type { ContaDoDecimo } from '../useDecimo'
import { useFecharDecimo } from '../useFecharDecimo'
import { AvisoDeSaldoDoDecimo } from './AvisoDeSaldoDoDecimo'
import { JanelaDeReabrir } from './JanelaDeReabrir'
import { PassoDoDecimo } from './PassoDoDecimo'

/**
 * Builds the notes below the steps as a table of counts and phrases. Dismissed people are split
 * off first, so the later counts over `ficam` don't include them: with 10 people in the company
 * and 2 dismissed, the first note says 2 and the salary check looks at the other 8.
 */
function notasDaEmpresa({ itens, ferias }: ContaDoDecimo, empresaId: string, comFerias: number): string[] {
  const daEmpresa = itens.filter(item => item.empresaId === empresaId)
  const ficam = daEmpresa.filter(({ desligado }) => !desligado)
  // Only holidays still 'Programada' count here. Advances already paid with holidays reach the
  // notes through `comFerias`, so the two notes come from different sources.
  const vaoAdiantar = new Set(ferias.filter(f => f.status === 'Programada' && f.adiantar13).map(f => f.funcionarioId))
  // The row about people with no company searches all of `itens`, not `daEmpresa`: they belong to
  // no company, so the same count appears whichever company is on screen.
  const notas: [quantas: number, frase: string][] = [
    [daEmpresa.length - ficam.length, 'desligada(s) no ano ficam fora: o 13º delas vai na rescisão.'],
    [ficam.filter(({ entrada }) => !entrada.remuneracaoCentavos).length, 'sem salário na ficha ficam fora.'],
    [
      itens.filter(item => !item.empresaId && !item.desligado).length,
      'sem empresa na ficha não entram em nenhum fechamento.',
    ],
    [
      ficam.filter(({ mesesSemPonto }) => mesesSemPonto).length,
      'têm meses sem ponto neste sistema, que na média das horas extras e do noturno contam zero.',
    ],
    [comFerias, 'já receberam adiantamento nas férias: a 1ª parcela paga só a diferença.'],
    [
      ficam.filter(({ funcionarioId }) => vaoAdiantar.has(funcionarioId)).length,
      'têm adiantamento marcado em férias ainda não pagas: ele só é abatido depois de registrado o pagamento, e com a parcela fechada já não sai nelas.',
    ],
  ]
  // A count of zero returns an empty array, which `flatMap` drops, so a note appears only when it
  // concerns someone.
  return notas.flatMap(([quantas, frase]) => (quantas ? `${quantas} pessoa(s) ${frase}` : []))
}

interface Props {
  conta: ContaDoDecimo
  empresa: { id: string; nome: string }
  recalcular: () => void
}

export function FechamentoDoDecimo({ conta, empresa, recalcular }: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const { gravando, fechar, reabrir } = useFecharDecimo(conta, empresa, recalcular)
  // Holds which instalment the reopening window is asking about; null keeps the window unmounted.
  const [reabrindo, setReabrindo] = useState<ParcelaDoDecimo | null>(null)
  // Each instalment keeps its own choice, so marking people in one step leaves the other step's
  // choice as it was.
  const [escolhas, setEscolhas] = useState({ primeira: NADA_ESCOLHIDO, anual: NADA_ESCOLHIDO })
  const { passos, notas, pensoes } = useMemo(() => {
    const passoDe = (parcela: ParcelaDoDecimo) => {
      const pedido = { empresaId: empresa.id, parcela, escolha: escolhas[parcela], hoje: hoje() }
      return passoDaParcela(conta.itens, conta, pedido, conta.baseLegal)
    }
    const [primeira, anual] = [passoDe('primeira'), passoDe('anual')]
    const comFerias = primeira.linhas.filter(linha => linha.adiantamentoFeriasCentavos > 0).length
    // Pension warnings are limited to people who have a line in the complete 13º. Someone with a
    // pension deduction but no line there is left out, since that closing doesn't pay them.
    const noCompleto = new Set(anual.linhas.map(({ funcionarioId }) => funcionarioId))
    const pensoes = conta.itens.filter(
      ({ funcionarioId, r }) => r.abatidoPelaPensaoCentavos > 0 && noCompleto.has(funcionarioId),
    )
    return { passos: { primeira, anual }, notas: notasDaEmpresa(conta, empresa.id, comFerias), pensoes }
  }, [conta, empresa.id, escolhas])
  const { ano } = conta
  // `ocupado` is true for both steps while either one is being written, but `fechando` only for
  // the one being closed, so a single button changes its text while both stay locked.
  const acoesDe = (parcela: ParcelaDoDecimo) => ({
    ocupado: !!gravando,
    fechando: gravando === parcela,
    fechar: (pagamentoEm: string) => void fechar(parcela, pagamentoEm, passos[parcela]),
    reabrir: () => {
      // The marks are cleared before the window opens, so a reopened step starts with nobody
      // chosen from an earlier round.
      setEscolhas(atuais => ({ ...atuais, [parcela]: NADA_ESCOLHIDO }))
      setReabrindo(parcela)
    },
  })

  async function concluirReabertura(parcela: ParcelaDoDecimo, motivo: string) {
    // A failed write returns false and leaves the window open with the typed reason still in it,
    // ready for another try.
    if (!(await reabrir(parcela, motivo))) return
    setReabrindo(null)
    recalcular()
  }

  // In `daVez`, the comparison picks one step: while the first instalment is open it is true for
  // 'primeira', and once that is closed it is true for 'anual'. People without the right to close
  // get null `acoes`, which leaves the steps read-only.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <CartaoTitulo>Passo a passo do 13º — {empresa.nome}</CartaoTitulo>
      <div className="grid gap-3 md:grid-cols-2">
        {PARCELAS_DO_DECIMO.map(parcela => (
          <PassoDoDecimo
            key={parcela}
            ano={ano}
            parcela={parcela}
            passo={passos[parcela]}
            escolha={escolhas[parcela]}
            aoEscolher={escolha => setEscolhas(atuais => ({ ...atuais, [parcela]: escolha }))}
            diaSugerido={diaSugeridoDoDecimo(conta.config, empresa.id, ano, parcela)}
            pensoes={parcela === 'anual' ? pensoes : []}
            daVez={passos.primeira.fechada === (parcela === 'anual')}
            impedimento={impedimentoDeFechar(conta.fechamentos, { ano, parcela, empresaId: empresa.id }, hoje())}
            acoes={podeFecharODecimo(role, permissoes, isSuperAdmin) ? acoesDe(parcela) : null}
          />
        ))}
      </div>
      <AvisoDeSaldoDoDecimo linhas={passos.anual.linhas} fechada={passos.anual.fechada} />
      {notas.length > 0 && (
        <Aviso gravidade="info">
          {notas.map(nota => (
            <p key={nota}>{nota}</p>
          ))}
        </Aviso>
      )}
      {reabrindo && (
        <JanelaDeReabrir
          ano={ano}
          parcela={reabrindo}
          gravando={!!gravando}
          aoReabrir={motivo => void concluirReabertura(reabrindo, motivo)}
          aoFechar={() => setReabrindo(null)}
        />
      )}
    </SecaoDaPagina>
  )
}
