/*
 * Shows the swaps that touch the chosen period and lets someone with the right permissions undo
 * one. Two range queries, one on each day of the swap, are merged by id and handed to
 * ListaDoHistorico, which does the filtering, counting and printing. The undo button checks the
 * swap against the loaded lotações, asks for a reason and then calls desfazerTroca, which checks
 * again on fresh data.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
import type { Lotacao, TrocaDeEscala } from '../tipos'
import { mensagemSemPonto } from './falhas'
import { desfazerTroca, TROCAS } from './gravarTroca'
import { LinhaDoHistorico, ListaDoHistorico, usePeriodoDoHistorico } from './ListaDoHistorico'
import { papelDasTrocas } from './papeis'
import { ESTADOS_DA_TROCA, ehPermuta, MINIMO_DO_MOTIVO } from './rotulos'
import { feitoPor, textosDaTroca, trocasEmOrdem } from './textosDoHistorico'
import { motivoParaNaoDesfazerTroca } from './troca'

interface Props {
  escalas: readonly Lotacao[]
}

/**
 * Runs desfazer through gravar, and desfazendo blocks a second click meanwhile. desfazer returns a
 * sentence only after the write; null means it stopped before writing anything.
 */
function BotaoDeDesfazer({ troca, escalas }: Props & { troca: TrocaDeEscala }) {
  const notificar = useToast()
  const { gravar, gravando: desfazendo } = useGravacao({
    frase: erro => `Não desfiz: ${mensagemSemPonto(erro)}. Nada foi alterado.`,
  })
  const { aNome, aDia, bNome, bDia } = troca

  async function desfazer() {
    // Either item is undefined when its escala is not in the list received;
    // motivoParaNaoDesfazerTroca gets it that way and decides. This early check spares the user
    // from typing a reason for an undo already known to be refused.
    const [a, b] = [troca.aEscalaId, troca.bEscalaId].map(id => escalas.find(escala => escala.id === id))
    const recusa = motivoParaNaoDesfazerTroca(troca, a, b, hoje())
    if (recusa) {
      notificar(recusa, 'error')
      return null
    }
    // Only a permuta has a second day to name in the question; for other swaps the sentence ends
    // at the day of person a.
    const doColega = ehPermuta(troca) ? ` e ${bNome || 'o colega'} em ${diaBr(bDia)}` : ''
    const motivo = await pedirTexto({
      titulo: 'Desfazer a troca',
      mensagem: `${aNome || 'A pessoa'} volta a trabalhar em ${diaBr(aDia)}${doColega}, como diz a escala. O registro fica, marcado como desfeito.`,
      rotulo: 'Motivo',
      minimo: MINIMO_DO_MOTIVO,
      confirmar: 'Desfazer a troca',
    })
    // null is the dialog closed without a reason, so the swap is left as it is.
    if (motivo === null) return null
    await desfazerTroca(troca, motivo)
    return `Troca desfeita. Os dois dias voltaram à escala. ${SE_JA_SE_PUBLICOU}`
  }

  return (
    <Botao
      variante="escritorio"
      aria-label={`Desfazer a troca de ${aNome || 'a pessoa'} em ${diaBr(aDia)}`}
      disabled={desfazendo}
      onClick={() => gravar(desfazer)}
    >
      {desfazendo ? 'Desfazendo…' : 'Desfazer'}
    </Botao>
  )
}

/**
 * Both ends of the period are included. An invalid period reads semColecao instead of TROCAS.
 */
const useTrocasPor = (campo: 'aDia' | 'bDia', periodo: Periodo) =>
  useCollection<TrocaDeEscala>(
    periodoValido(periodo) ? TROCAS : semColecao,
    onde(campo, '>=', periodo.de),
    onde(campo, '<=', periodo.ate),
  )

export function HistoricoDeTrocas({ escalas }: Props) {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoDoHistorico()
  const daIda = useTrocasPor('aDia', periodo)
  const daVolta = useTrocasPor('bDia', periodo)
  // A swap with both days in the period comes back from both queries, and the Map keeps one entry
  // per id. With a period from 1 to 15, aDia 10 and bDia 11 give one row; aDia 15 and bDia 16
  // arrive only through daIda, and still show.
  const trocas = useMemo(
    () => trocasEmOrdem([...new Map([...daIda.data, ...daVolta.data].map(troca => [troca.id, troca])).values()]),
    [daIda.data, daVolta.data],
  )
  const desfaz = !!ator && atorPode(ator, 'escalaTrocaLancar') && atorPode(ator, 'editar')
  return (
    <ListaDoHistorico
      periodo={periodo}
      aoMudarPeriodo={setPeriodo}
      registros={trocas.toReversed()}
      carregando={daIda.carregando || daVolta.carregando}
      erro={daIda.erro ?? daVolta.erro}
      nome={['troca', 'trocas']}
      vazio={{
        titulo: 'Nenhuma troca neste período.',
        dica: 'Uma troca se lança na Agenda da Escala: abra o dia e escolha "Trocar com colega".',
      }}
      estados={ESTADOS_DA_TROCA}
      postosDe={({ postoId }) => [postoId]}
      pessoasDe={({ aNome, bNome }) => [aNome, bNome]}
      papel={papelDasTrocas}
    >
      {(troca, nomeDoPosto) => {
        const { dias, pessoas, tipo, estado } = textosDaTroca(troca)
        const { liberadaPor, desfeitaPor } = troca
        // Undo also requires aDia to be today or later; bDia does not count here.
        const valendo = troca.estado === 'aprovada'
        return (
          <LinhaDoHistorico
            titulo={[dias, pessoas, nomeDoPosto(troca.postoId)].filter(Boolean).join(' · ')}
            detalhe={`${tipo} · ${troca.motivo}`}
            rastro={[
              feitoPor('Lançada', troca.pedidaPor) + (liberadaPor ? ` · trava liberada: ${liberadaPor.motivo}` : ''),
              desfeitaPor && `${feitoPor('Desfeita', desfeitaPor)} · ${desfeitaPor.motivo}`,
            ]}
            situacao={estado}
            valendo={valendo}
            acao={desfaz && valendo && troca.aDia >= hoje() && <BotaoDeDesfazer troca={troca} escalas={escalas} />}
          />
        )
      }}
    </ListaDoHistorico>
  )
}
