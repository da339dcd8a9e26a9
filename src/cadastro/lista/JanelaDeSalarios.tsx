/*
 * Shows a dialog that previews and then saves the salary of the cargo for people who have none.
 * The given fichas are split into proposals, which the main button saves, and people left out,
 * listed with the reason. After a successful save the caller receives the notice; after a failed
 * one the message stays in the dialog.
 */
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { horasEmTexto } from '@/escalas/jornada/horas'
import { horasPorSemanaDaPessoa } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import type { Cargo, Funcionario } from '../tipos'
import { ehTempoParcial } from '../vinculo'
import { gravarSalariosDoCargo, type MotivoSemProposta, propostasDeSalarioDoCargo } from './acoesEmMassa'

/**
 * The keys matter beyond the lookup: reasons that start with 'cargo' also show the cargo written
 * in the ficha, which 'sem-cargo' and 'cadastro-suspeito' do not.
 */
const MOTIVOS: Record<MotivoSemProposta, string> = {
  'cadastro-suspeito': 'Ficha a corrigir antes',
  'sem-cargo': 'Sem cargo na ficha',
  'cargo-fora-da-lista': 'Cargo fora da tabela de cargos',
  'cargo-sem-salario': 'Cargo sem salário base na tabela',
}

interface PropsDaJanela {
  fichas: readonly Funcionario[]
  cargos: readonly Cargo[]
  suspeitas: ReadonlyMap<string, string>
  /**
   * Null is accepted, and the proposals do not depend on it: it only affects the weekly hours
   * shown beside a name.
   */
  lotacoes: readonly Lotacao[] | null
  aoFechar: () => void
  aoTerminar: (aviso: AvisoDaAcao) => void
}

/** O salário da tabela costuma ser o da semana inteira: de quem só trabalha parte dela, diz-se. */
function horasDeCadaUm(lotacoes: readonly Lotacao[]) {
  // Grouped once, so each row does a lookup by person instead of going through all the lotacoes
  // again.
  const daPessoa = agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId)
  return (ficha: Funcionario) => horasPorSemanaDaPessoa(ficha, daPessoa.get(ficha.id) ?? [], hoje())
}

/** Dá o salário base do cargo a quem está sem salário na ficha. */
export function JanelaDeSalarios({ fichas, cargos, suspeitas, lotacoes, aoFechar, aoTerminar }: PropsDaJanela) {
  const { gravar, gravando } = useGravacao()
  const [falha, setFalha] = useState('')
  // The same propostas feed the count on the button, the list on screen and the save, so what is
  // previewed is what gets sent.
  const { propostas, semProposta } = useMemo(
    () => propostasDeSalarioDoCargo(fichas, cargos, suspeitas),
    [fichas, cargos, suspeitas],
  )

  // With null, each person is worked out from an empty list; the hours are redone when the
  // lotacoes arrive.
  const horasDe = useMemo(() => horasDeCadaUm(lotacoes ?? []), [lotacoes])

  async function gravarSalarios() {
    const gravou = await gravar(async () => {
      // People who received a salary in the meantime are skipped, so the text may count fewer than
      // the button announced.
      const { texto, tipo } = await gravarSalariosDoCargo(propostas)
      // Also clears the message of an earlier failure when a new attempt succeeds.
      setFalha(tipo === 'error' ? texto : '')
      // Leaves before aoTerminar, so the caller hears only of saves that did not end in error.
      if (tipo === 'error') return null
      aoTerminar({ texto, tipo })
      return ''
    })
    // The dialog closes only on a truthy result from gravar; otherwise it stays open with its
    // lists.
    if (gravou) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title="Salário base do cargo"
      principal={{
        rotulo: `Gravar ${propostas.length} salário(s)`,
        fazendo: 'Gravando…',
        gravando,
        disabled: !propostas.length,
        aoClicar: gravarSalarios,
      }}
    >
      {falha && (
        <Aviso gravidade="impede" papel="alert">
          {falha}
        </Aviso>
      )}
      <BlocoDaJanela
        titulo={`Recebem o salário da tabela (${propostas.length})`}
        apoio="Só quem está na equipe e não tem salário na ficha."
      >
        {propostas.length ? (
          <ListaLonga itens={propostas} idDe={p => p.funcionario.id} alturaDoItem={37}>
            {({ funcionario, cargo, centavos }) => {
              // Weekly hours, shown only for part-time work. horasEmTexto takes minutes, hence the
              // multiplication: 20 hours go in as 1200 and read '20h por semana'.
              const horas = horasDe(funcionario)
              return (
                <div className="flex items-baseline gap-4 border-b border-slate-100 py-2 text-sm">
                  <span className="min-w-0 flex-1 truncate text-slate-900">{funcionario.nome}</span>
                  <span className="min-w-0 flex-1 truncate text-slate-600">{cargo.nome}</span>
                  {ehTempoParcial(horas) && (
                    <span className="text-amber-800">{horasEmTexto(horas * 60)} por semana</span>
                  )}
                  <span className="text-right font-medium tabular-nums">{formatarCentavos(centavos)}</span>
                </div>
              )
            }}
          </ListaLonga>
        ) : (
          <MensagemVazia message="Ninguém espera salário com o cargo na tabela." />
        )}
      </BlocoDaJanela>
      {semProposta.length > 0 && (
        <BlocoDaJanela
          titulo={`Ficam sem salário (${semProposta.length})`}
          apoio="Acerte a ficha ou a tabela de cargos."
        >
          <ListaLonga itens={semProposta} idDe={p => p.funcionario.id} alturaDoItem={37}>
            {({ funcionario, motivo, detalhe }) => (
              <div className="flex items-baseline gap-4 border-b border-slate-100 py-2 text-sm">
                <span className="min-w-0 flex-1 truncate text-slate-900">{funcionario.nome || 'Sem nome'}</span>
                <span className="min-w-0 flex-1 text-slate-600" title={detalhe}>
                  {MOTIVOS[motivo]}
                  {funcionario.cargo && motivo.startsWith('cargo') && `: ${funcionario.cargo}`}
                </span>
              </div>
            )}
          </ListaLonga>
        </BlocoDaJanela>
      )}
    </Janela>
  )
}
