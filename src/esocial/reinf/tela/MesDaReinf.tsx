/*
 * Puts together the whole screen of one company and month: deadline, actions, pending invoices,
 * comparison, guide, events and notes. `useMesDaReinf` supplies the preview and the stored events,
 * and `conferirMesDaReinf` crosses them into the `conferencia` that the actions, the table and the
 * guide share. The same `mes` object goes to the buttons and supplies the lock of the events
 * table, so an action started in one disables the other.
 */
import type { ReactNode } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { cuidaDoFaturamento } from '@/faturamento/direitos'
import { useAuth } from '@/sessao/contexto'
import { conferirMesDaReinf } from '../conferencia'
import { cuidaDaReinf } from '../direitos'
import { prazoDaReinf, venceuSemFechar } from '../prazoDaReinf'
import { AcoesDoMes } from './AcoesDoMes'
import { CartaoDaGuia } from './CartaoDaGuia'
import { TabelaDaConferencia, TabelaDasNotas, TabelaDosEventos } from './tabelas'
import { useMesDaReinf } from './useMesDaReinf'

/**
 * The title is also the accessible name of the section, so screen readers can list these blocks as
 * regions.
 */
const Secao = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section aria-label={titulo} className="min-w-0">
    <CartaoTitulo>{titulo}</CartaoTitulo>
    {children}
  </section>
)

export function MesDaReinf({ empresa, perApur }: { empresa: Empresa; perApur: Mes }) {
  const { ator } = useAuth()
  // This hook and the next must run before the early returns below; a hook placed after them would
  // be skipped on some renders and break React's hook order.
  const prazo = prazoDaReinf(perApur, undefined, useFonteDaBase())
  const mes = useMesDaReinf(empresa.id, perApur)
  const { previa, eventos, erro } = mes
  // Tested before the missing preview because the hook also leaves `previa` undefined when a
  // reading fails. In the opposite order, the skeleton would stay on screen in place of the error.
  if (erro) return <ErroComTentar mensagem={erro} aoTentar={mes.reler} />
  if (!previa) return <Esqueleto linhas={8} altura="h-10" />
  const { doCnpj } = previa
  // `calculado` holds the events worked out by the preview, while `eventos` are the stored ones,
  // already limited to the current environment. The named fields come after the spread, so they
  // win over any of the same name in `doCnpj`.
  const conferencia = conferirMesDaReinf({ ...doCnpj, eventos, perApur, calculado: previa.eventos })
  // The environment goes in with the comparison, so the rule for being overdue can take it into
  // account.
  const venceu = venceuSemFechar(prazo, { ...conferencia, ambiente: mes.ambiente }, hoje())
  // Without a deadline in the legal base the screen says so, instead of showing an invented date.
  const entrega = prazo
    ? `${venceu ? 'Venceu em' : 'Entrega até'} ${diaBr(prazo.data)}`
    : 'A base legal não diz o prazo de entrega'
  // A closing outside production also counts as closed here, but its badge says it has no fiscal
  // value.
  const situacao = conferencia.fechadoNaReceita ? (
    <Selo tom="ok">{mes.ambiente === 'producao' ? 'Fechado na Receita' : 'Fechado, sem valor fiscal'}</Selo>
  ) : (
    <Selo>Mês aberto</Selo>
  )
  // The link to an invoice appears only when the problem lies in a field starting with "nfs." and
  // the user looks after billing. A user without the Reinf right still reads the month, but finds
  // the resend button locked.
  return (
    <>
      <Cartao>
        <CartaoTitulo acoes={situacao}>
          {venceu ? <Selo tom="grave">{entrega}</Selo> : entrega}
          {prazo?.adiado && <span className="font-normal"> (o dia {prazo.dia} não é útil)</span>}
        </CartaoTitulo>
        <AcoesDoMes empresa={empresa} perApur={perApur} mes={mes} conferencia={conferencia} />
      </Cartao>
      {conferencia.avisos.map(aviso => (
        <Aviso key={aviso} gravidade="impede">
          {aviso}
        </Aviso>
      ))}
      {previa.pendencias.length > 0 && (
        <Secao titulo="Faturas que ainda não podem ir">
          <div className="flex flex-col gap-2">
            {previa.pendencias.map(({ faturaId, numero, clienteNome, problema }) => (
              <Aviso
                key={faturaId}
                acoes={
                  problema.campo.startsWith('nfs.') &&
                  ator &&
                  cuidaDoFaturamento(ator) && (
                    <LinkDeRota to={`/app/faturas?id=${encodeURIComponent(faturaId)}`}>Abrir a fatura</LinkDeRota>
                  )
                }
              >
                <p className="font-semibold">
                  {[`Fatura ${numero || 'sem número'}`, clienteNome].filter(Boolean).join(' · ')}
                </p>
                <p>
                  {problema.texto} {problema.comoResolver}
                </p>
              </Aviso>
            ))}
          </div>
        </Secao>
      )}
      <Secao titulo="Conferência do INSS retido">
        <TabelaDaConferencia linhas={conferencia.linhas} />
      </Secao>
      <CartaoDaGuia conferencia={conferencia} doCnpj={doCnpj} />
      <Secao titulo="Eventos">
        <TabelaDosEventos
          eventos={eventos}
          travado={!!mes.ocupado || !ator || !cuidaDaReinf(ator)}
          aoReenviar={({ idEvento }) => mes.executarAcaoDaReinf('reenv', { acao: 'reenviar', idEvento })}
        />
      </Secao>
      {previa.eventos.length > 0 && (
        <Secao titulo="Notas do mês">
          <TabelaDasNotas eventos={previa.eventos} />
        </Secao>
      )}
    </>
  )
}
