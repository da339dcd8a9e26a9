/*
 * Lists the supplier companies with their teams and, in a second view, hands the same data to the
 * credentials screen. The page reads both collections once, sorts and filters them, and passes the
 * results down together with the user's permissions as booleans. Cards do not open windows
 * themselves: they report through `aoAbrir`, and the `aberta` state decides which window is
 * mounted. Changes made on a card go through `gravar`, and those that cut off a link or a company
 * ask for confirmation first.
 */
import { BadgeCheck, Plus, RefreshCw, ScanFace } from 'lucide-react'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { BotaoCopiarLink } from '@/ponto/aparelhos/BotaoCopiarLink'
import { useAuth } from '@/sessao/contexto'
import { cuidaDaOperacao } from '../direitos'
import type { PessoaDeTerceiro, Terceiro } from '../tipos'
import { CredenciaisDoEvento } from './CredenciaisDoEvento'
import { enderecoDaEquipe } from './credenciais'
import { credenciaisQueFicam } from './credenciaisQueFicam'
import { JanelaDaEmpresa, tokenDaEquipe } from './JanelaDaEmpresa'
import { JanelaDaPessoa } from './JanelaDaPessoa'
import { temCarteira } from './pessoaDeTerceiro'

const VISTAS = { empresas: 'Empresas e equipes', credenciais: 'Credenciais' }

/**
 * The presence of the `pessoa` key, not its value, picks the window. `{ empresa: null }` registers
 * a company and `{ empresa }` edits one, while `{ empresa, pessoa: null }` adds a person to that
 * company and a filled `pessoa` edits that person. Passing `pessoa: undefined` would still open
 * the person window.
 */
type Aberta = { empresa: Terceiro | null } | { empresa: Terceiro; pessoa: PessoaDeTerceiro | null } | null

export function FornecedoresEventoPage() {
  const { ator } = useAuth()
  // The rest of each result carries the reading state; the two are joined further down, so one
  // wait covers both collections.
  const { data: todas, ...dasEmpresas } = useCollection('terceiros')
  const { data: gente, ...dasPessoas } = useCollection('terceiros_pessoas')
  const [vista, setVista] = useVistaDaTela<'empresas' | 'credenciais'>('vista', VISTAS)
  const [aberta, setAberta] = useState<Aberta>(null)
  const pode = (acao: string) => cuidaDaOperacao(ator, acao)
  // Active companies come first: for an active `a` and an inactive `b` the subtraction is 0 - 1 =
  // -1, which puts `a` ahead. Equal states give 0 and fall through to the name. `toSorted` returns
  // a copy, leaving the array from the hook untouched.
  const empresas = todas.toSorted((a, b) => Number(b.ativo) - Number(a.ativo) || compararTexto(a.nome, b.nome))
  // Cards, counts and the credentials view see active people only, whereas JanelaDaPessoa receives
  // the unfiltered `gente`.
  const pessoas = gente.filter(({ ativo }) => ativo)
  // Becomes `false` without the 'inserir' permission, which React draws as nothing; the same value
  // serves the title and the empty state.
  const nova = pode('inserir') && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta({ empresa: null })}>
      Novo fornecedor
    </Botao>
  )
  return (
    <Pagina>
      <TituloDaPagina acoes={nova} />
      <Segmentos rotulo="O que mostrar" opcoes={VISTAS} valor={vista} aoMudar={setVista} />
      <AguardarLeitura leitura={estadoDasLeituras(dasEmpresas, dasPessoas)} oQue="os fornecedores">
        {vista === 'credenciais' ? (
          <CredenciaisDoEvento empresas={empresas} pessoas={pessoas} podeEditar={pode('editar')} />
        ) : (
          <>
            <ExigenciaDeCarteira podeMudar={pode('editar')} />
            {!empresas.length && (
              <Vazio
                titulo="Nenhum fornecedor ainda"
                dica="São as empresas que mandam gente para o evento: som, bar, limpeza. Cada uma cuida da própria equipe por um link."
                acao={nova}
              />
            )}
            <ul className="grid gap-3 lg:grid-cols-2">
              {empresas.map(empresa => (
                <li key={empresa.id}>
                  <CartaoDaEmpresa
                    empresa={empresa}
                    pessoas={pessoas.filter(p => p.empresaId === empresa.id)}
                    podeCadastrar={pode('inserir')}
                    podeEditar={pode('editar')}
                    aoAbrir={setAberta}
                  />
                </li>
              ))}
            </ul>
          </>
        )}
      </AguardarLeitura>
      {aberta && 'pessoa' in aberta && (
        <JanelaDaPessoa
          key={aberta.pessoa?.id ?? 'nova'}
          pessoa={aberta.pessoa}
          empresa={aberta.empresa}
          todas={gente}
          aoFechar={() => setAberta(null)}
        />
      )}
      {aberta && !('pessoa' in aberta) && (
        <JanelaDaEmpresa key={aberta.empresa?.id ?? 'nova'} empresa={aberta.empresa} aoFechar={() => setAberta(null)} />
      )}
    </Pagina>
  )
}

/**
 * The box shows what was read from the config document and keeps no state of its own. It stays
 * disabled while reading, after a reading error and during a write, so nobody toggles a value that
 * is not yet known.
 */
function ExigenciaDeCarteira({ podeMudar }: { podeMudar: boolean }) {
  const { data, carregando, erro } = useDoc('config', 'terceiros')
  const { gravar, gravando } = useGravacao({ frase: () => 'Não consegui mudar a exigência de carteira assinada.' })
  // The strict comparison makes a missing document, a missing field or any value other than `true`
  // count as not required.
  const exige = (data as { exigirCarteiraAssinada?: boolean } | null)?.exigirCarteiraAssinada === true
  return (
    <LinhaDeMarcar
      checked={exige}
      disabled={!podeMudar || gravando || carregando || !!erro}
      aoMudar={exigirCarteiraAssinada =>
        void gravar(async () => {
          await setItem('config', 'terceiros', { exigirCarteiraAssinada })
          // The returned sentence depends on the value just written, not on `exige`, which still
          // belongs to the render where the click happened.
          return exigirCarteiraAssinada
            ? 'A partir de agora só entra quem tem carteira assinada declarada.'
            : 'Exigência de carteira assinada desligada.'
        })
      }
    >
      Só credenciar quem tem carteira assinada
    </LinhaDeMarcar>
  )
}

interface PropsDoCartao {
  empresa: Terceiro
  pessoas: readonly PessoaDeTerceiro[]
  podeCadastrar: boolean
  podeEditar: boolean
  aoAbrir: (aberta: Aberta) => void
}

/**
 * `pessoas` arrives already limited to this company's active people, so its length is the team
 * count shown here and in the deactivation question. `podeCadastrar` governs '+ pessoa', which
 * also needs an active company; `podeEditar` governs the person buttons and the whole footer. The
 * link controls further require an active company that has a token.
 */
function CartaoDaEmpresa({ empresa, pessoas, podeCadastrar, podeEditar, aoAbrir }: PropsDoCartao) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const { id, nome, ativo, servico, cnpj, responsavelNome, linkToken } = empresa
  // Shared path for changing the link, deactivating and reactivating. The timestamp is spread in
  // last, so it wins over any `atualizadoEm` in `dados`. `frase` is the success sentence, and
  // `oQue` names the action for `gravar`.
  const mudar = (dados: Partial<Terceiro>, frase: string, oQue: string) =>
    gravar(async () => {
      await updateItem('terceiros', id, { ...dados, atualizadoEm: agoraEmISO() })
      return frase
    }, oQue)
  async function trocarLink() {
    const sim = await pedirConfirmacao({
      titulo: `Trocar o link de ${nome}?`,
      tom: 'atencao',
      mensagem: 'Um link novo é gerado para o responsável cadastrar a equipe. Depois, mande o link novo a ele.',
      detalhes: [
        { rotulo: 'Empresa', valor: nome },
        ...(responsavelNome ? [{ rotulo: 'Responsável', valor: responsavelNome }] : []),
      ],
      aviso: 'O link antigo para de funcionar na hora.',
      confirmar: 'Trocar o link',
      cancelar: 'Manter o atual',
    })
    // The token is generated only after the confirmation. A company holds a single `linkToken`, so
    // writing the new one replaces the old, and the copy button then builds its address from the
    // new value.
    if (sim)
      await mudar({ linkToken: tokenDaEquipe() }, 'Link novo gerado — mande de novo ao responsável.', 'trocar o link')
  }
  // Only the company's `ativo` flag is changed: the people and the link token keep their stored
  // values, which is why reactivating needs no more than setting the flag back to true.
  // Reactivation cuts nothing off and skips the question.
  async function desativar() {
    // The `aviso` below is awaited while this argument is being built, so the window opens only
    // after the lookup of the company's credentials has finished.
    const sim = await pedirConfirmacao({
      titulo: `Desativar ${nome}?`,
      tom: 'perigo',
      mensagem:
        'O link da equipe para de funcionar e ninguém desta empresa pode ser credenciado. Dá para reativar depois.',
      detalhes: [
        { rotulo: 'Empresa', valor: nome },
        ...(servico ? [{ rotulo: 'Serviço', valor: servico }] : []),
        { rotulo: 'Pessoas na equipe', valor: pessoas.length },
      ],
      aviso: await credenciaisQueFicam('empresaId', id),
      confirmar: 'Desativar a empresa',
      cancelar: 'Manter ativa',
    })
    if (sim) await mudar({ ativo: false }, `${nome} desativada.`, 'desativar a empresa')
  }
  return (
    <article className={juntarClasses('cartao flex h-full flex-col gap-3', !ativo && 'apagado')}>
      <div>
        <h3 className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
          {nome}
          {!ativo && <Selo>desativada</Selo>}
        </h3>
        <p className="text-sm text-slate-600">
          {[
            servico,
            cnpj ? `CNPJ ${formatarCnpj(cnpj)}` : 'sem CNPJ',
            responsavelNome && `responsável: ${responsavelNome}`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
      </div>
      <div>
        <div className="flex items-center gap-2">
          <h4 className="text-sm font-medium text-slate-700">Equipe ({pessoas.length})</h4>
          {ativo && podeCadastrar && (
            <Botao variante="escritorio" onClick={() => aoAbrir({ empresa, pessoa: null })}>
              + pessoa
            </Botao>
          )}
        </div>
        {!pessoas.length && (
          <p className="mt-1 text-sm text-slate-600">Ninguém cadastrado — mande o link ao responsável.</p>
        )}
        <ul className="mt-2 flex flex-wrap gap-1.5">
          {pessoas
            .toSorted((a, b) => compararTexto(a.nome, b.nome))
            .map(pessoa => (
              <li key={pessoa.id}>
                <button
                  type="button"
                  disabled={!podeEditar}
                  onClick={() => aoAbrir({ empresa, pessoa })}
                  className="alvo inline-flex items-center gap-1.5 rounded-md border border-slate-200 px-2.5 text-sm text-slate-800 enabled:hover:bg-slate-50"
                >
                  {[pessoa.nome, pessoa.funcao].filter(Boolean).join(' · ')}
                  {temCarteira(pessoa) && (
                    <BadgeCheck aria-label="carteira assinada" size={14} className="text-emerald-700" />
                  )}
                  {pessoa.temRosto && <ScanFace aria-label="rosto cadastrado" size={14} className="text-slate-500" />}
                </button>
              </li>
            ))}
        </ul>
      </div>
      {podeEditar && (
        <div className="mt-auto flex flex-wrap items-center justify-end gap-2">
          {ativo && linkToken && (
            <span className="mr-auto flex items-center" title="O responsável cadastra a equipe por este link">
              <span className="text-sm text-slate-700">Copiar link da equipe</span>
              <BotaoCopiarLink link={enderecoDaEquipe(ator?.orgId ?? '', linkToken)} deQue={`equipe de ${nome}`} />
              <BotaoIcone
                title="Gerar link novo (o antigo para de valer)"
                aria-label={`Gerar link novo para ${nome}`}
                disabled={gravando}
                onClick={() => void trocarLink()}
              >
                <RefreshCw aria-hidden size={16} />
              </BotaoIcone>
            </span>
          )}
          <Botao variante="escritorio" onClick={() => aoAbrir({ empresa })}>
            Editar
          </Botao>
          <Botao
            variante="escritorio"
            disabled={gravando}
            onClick={() =>
              void (ativo ? desativar() : mudar({ ativo: true }, `${nome} reativada.`, 'reativar a empresa'))
            }
          >
            {ativo ? 'Desativar' : 'Reativar'}
          </Botao>
        </div>
      )}
    </article>
  )
}
