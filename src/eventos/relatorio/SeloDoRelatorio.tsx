/*
 * Turns a report's status into a coloured seal, with one table giving label and tone to each
 * status.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { RelatorioDaNoite, SituacaoDoRelatorioDaNoite } from '../tiposDaNoite'

export const SITUACOES: Readonly<Record<SituacaoDoRelatorioDaNoite, { rotulo: string; tom: Tom }>> = {
  rascunho: { rotulo: 'Rascunho', tom: 'neutro' },
  gerado: { rotulo: 'Pronto para fechar', tom: 'info' },
  fechado: { rotulo: 'Fechado', tom: 'ok' },
  corrigindo: { rotulo: 'Em correção', tom: 'atencao' },
}

/**
 * A later change outranks the status: closed at version 2 reads "Fechado · versão 2", but "Mudou
 * depois" once mudouDepois is set. A missing version counts as 1.
 */
export const SeloDoRelatorio = ({
  status,
  versao = 1,
  mudouDepois,
}: Partial<Pick<RelatorioDaNoite, 'versao' | 'mudouDepois'>> & { status: SituacaoDoRelatorioDaNoite }) => (
  <Selo tom={mudouDepois ? 'atencao' : SITUACOES[status].tom}>
    {mudouDepois ? 'Mudou depois' : SITUACOES[status].rotulo}
    {status === 'fechado' && !mudouDepois && ` · versão ${versao}`}
  </Selo>
)
