import { lazy, Suspense } from 'react'
import type { PropsDoEstudio } from './EstudioAberto'

const EstudioAberto = lazy(async () => ({ default: (await import('./EstudioAberto')).EstudioAberto }))

/**
 * O estúdio, por cima da tela inteira, sobre qualquer deck. Só é baixado quando se abre:
 *
 *     {editando && (
 *       <EstudioDeApresentacao
 *         deck={deck}                       // de `resolverApresentacao` ou `lerDeck`
 *         nome="Proposta 2027/0001"
 *         dados={dados}                     // com `textos` e `ocultos` já juntos em `dados.d`
 *         aoSalvar={async deck => {
 *           // grava; um erro lançado aqui aparece no estúdio, que continua aberto
 *           return 'Apresentação salva.'
 *         }}
 *         aoFechar={() => setEditando(false)}
 *       />
 *     )}
 *
 * Ele guarda o que se edita até se apertar "Salvar", que pode acontecer várias vezes, e pergunta antes de fechar. `deck` só
 * conta ao abrir: outra apresentação pede outra `key`.
 */
export const EstudioDeApresentacao = (props: PropsDoEstudio) => (
  <Suspense fallback={<div className="camada-janela fixed inset-0 animate-esperar bg-slate-100" />}>
    <EstudioAberto {...props} />
  </Suspense>
)
