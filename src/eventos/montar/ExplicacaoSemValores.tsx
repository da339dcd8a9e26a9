/*
 * Shows why an action is closed to someone who can't see event money, and what they can do next.
 * The caller names the action, which picks the title and the reason from one table of texts. For
 * the two actions that create an event, it also explains how to create without handling values:
 * through the app when the person's modules allow it, otherwise by asking for that permission.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'

/**
 * Each entry is title first, reason second; the component unpacks them by position, so the order
 * matters.
 */
const PORQUES = {
  criar: [
    'Criar um evento define quanto se paga e quanto se cobra',
    'um evento criado sem os valores sairia de graça na fatura e sem diária para a equipe.',
  ],
  duplicar: [
    'Duplicar leva os valores do evento',
    'a cópia nasceria com tudo zerado, e alguém trabalharia sem diária.',
  ],
  remessa: [
    'O arquivo de pagamento leva a diária de cada um',
    'ele mostra quanto cada pessoa recebe, e manda o dinheiro.',
  ],
  lista: ['A lista de pagamento tem a diária de cada um', 'ela mostra quanto cada pessoa recebe.'],
} as const

/**
 * Derived from the table, so a new entry there becomes an accepted action and an unknown key fails
 * to compile.
 */
export type AcaoComValores = keyof typeof PORQUES

/** Por que um botão está fechado a quem não vê dinheiro, e o que fazer. */
export function ExplicacaoSemValores({ acao, aoFechar }: { acao: AcaoComValores; aoFechar: () => void }) {
  const { permissoes } = useAuth()
  const [titulo, porque] = PORQUES[acao]
  // With remessa or lista this is false, so the advice box stays out and the button reads Entendi.
  const cria = acao === 'criar' || acao === 'duplicar'
  // Missing permissions or modules count as false here, which leads to the text about asking an
  // Admin.
  const criaNoApp = cria && !!permissoes?.modulos?.includes('eventos-campo-criar')
  return (
    <Janela
      open
      title={titulo}
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar>{criaNoApp ? 'Fechar' : 'Entendi'}</BotaoCancelar>
          {criaNoApp && <LinkDeRota to="/app/eventos-campo">Abrir a Agenda (app) e criar lá</LinkDeRota>}
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          <strong>Por quê:</strong> {porque}
        </p>
        {cria && (
          <Aviso gravidade="info">
            <p className="font-medium">Como criar sem precisar dos valores</p>
            {criaNoApp ? (
              <ol className="mt-1 list-decimal pl-5">
                <li>Abra a “Agenda (app)” no celular ou aqui.</li>
                <li>Toque em “Novo evento”.</li>
                <li>Escolha a casa, a data, os horários e o modelo de equipe: o preço vem da tabela da central.</li>
              </ol>
            ) : (
              <p className="mt-1">
                Peça a um Admin a permissão “Criar evento”, em Administração → Usuários &amp; Permissões.
              </p>
            )}
            <p className="mt-2">
              Se a casa não tiver modelo de equipe nem preço na tabela para a função, o sistema recusa e pede à central
              para cadastrar — melhor do que criar com valor zero.
            </p>
          </Aviso>
        )}
        <p>
          <strong>Quem decide liberar:</strong> ver os valores dos eventos é do Admin ou de quem tem o papel extra
          “Financeiro”, que um Admin dá. Não há liberação caso a caso nesta tela.
        </p>
      </div>
    </Janela>
  )
}
