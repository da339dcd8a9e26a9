/*
 * Gives an employee one page with three tabs: pay slips, time sheets and vacation papers. The page
 * first requires both an account id and an employee id, then passes the pair down to the agreement
 * box and to the open panel. The agreement box sits above the panels because their acknowledgement
 * buttons stay disabled until it has been accepted.
 */
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AbaComContagem } from '@/data/ui/pagina/AbaComContagem'
import { FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { CaixaDeAdesao, type QuemSou } from './adesao'
import { MeusContracheques } from './MeusContracheques'
import { PapeisPublicados } from './PapeisPublicados'
import { porQueNaoHaFicha } from './semFicha'

/**
 * `as const` keeps each `valor` a literal type, so the comparisons with `aba` below are checked by
 * the compiler. A new tab needs an entry here and a panel below; the entry alone would open an
 * empty panel.
 */
const ABAS = [
  { valor: 'contracheques', rotulo: 'Contracheques' },
  { valor: 'ponto', rotulo: 'Ponto' },
  { valor: 'ferias', rotulo: 'Férias' },
] as const

function AbasDosMeusDocumentos({ funcionarioId, uid }: QuemSou) {
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const quem = { funcionarioId, uid }
  // Just the panel of the current tab is mounted. The time sheets and the vacation papers use the
  // same component at different positions, so React keeps no state between them, and a paper
  // chosen in one is not carried to the other.
  return (
    <>
      <div role="tablist" tabIndex={-1} aria-label="Meus documentos" className={FILA_DE_ABAS}>
        {ABAS.map(({ valor, rotulo }) => (
          <AbaComContagem key={valor} ativa={valor === aba} onClick={() => setAba(valor)}>
            {rotulo}
          </AbaComContagem>
        ))}
      </div>
      <CaixaDeAdesao {...quem} />
      <div role="tabpanel" aria-label={ABAS.find(({ valor }) => valor === aba)?.rotulo} className="flex flex-col gap-4">
        {aba === 'contracheques' && <MeusContracheques {...quem} />}
        {aba === 'ponto' && (
          <PapeisPublicados
            {...quem}
            rotulo="Espelhos de ponto"
            tipos={['espelho']}
            vazio="Nenhum espelho de ponto ainda. Quando o Departamento Pessoal fechar o mês e publicar, o seu espelho aparece aqui para você conferir."
          />
        )}
        {aba === 'ferias' && (
          <PapeisPublicados
            {...quem}
            rotulo="Papéis de férias"
            tipos={['aviso_ferias', 'recibo_ferias']}
            vazio="Nenhum papel de férias ainda. O aviso chega quando as suas férias forem marcadas, e o recibo quando forem pagas."
          />
        )}
      </div>
    </>
  )
}

export function MeuHoleritePage() {
  const { profile, uid } = useAuth()
  return (
    <Pagina>
      <TituloDaPagina titulo="Meu Holerite" />
      {profile?.funcionarioId && uid ? (
        <AbasDosMeusDocumentos funcionarioId={profile.funcionarioId} uid={uid} />
      ) : (
        <Vazio titulo={porQueNaoHaFicha(profile)} />
      )}
    </Pagina>
  )
}
