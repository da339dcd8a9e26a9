/*
 * Edits the settings of one sector at a time: schedule, reader level, tone, who reads the report,
 * which rules are watched and whom each one charges. The values come from the form draft owned by
 * GestorIaPage, and changes return to it by two roads: mudarSetor for the sector's own settings
 * and mudarPriv for the lists of people. Nothing is stored until the page's save bar is used. The
 * local state is limited to whether a rule's people picker is unfolded.
 */
import { useState } from 'react'
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { emLista } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { Ator } from '@/sessao/permissoes/ator'
import { EscolhaDePessoas } from '../pendencias/EscolhaDePessoas'
import { setoresQuePodeLer } from '../quemGrava'
import { papeisVeemARegua, type ReguaDoGestor, reguasDoSetor } from '../reguas'
import { SETORES, setorPeloId } from '../setores'
import { type ConfigPrivadaDoGestor, NIVEIS, type NivelDoCargo, TONS, type TomDoRelatorio } from './configDoGestor'
import type { useAjustesDoGestor } from './useAjustesDoGestor'
import { pessoasAEscolher } from './useEquipeDoGestor'

interface PropsDaRegua {
  regua: ReguaDoGestor
  ligada: boolean
  /**
   * Uids of the people chosen by hand. An empty list means nobody was chosen, and the row then
   * names the sector's standard role instead.
   */
  responsaveis: readonly string[]
  /**
   * Everyone who may be looked up by uid; the row narrows it to those whose roles may see the rule
   * before offering them.
   */
  equipe: readonly Ator[]
  aoLigar: (ligada: boolean) => void
  aoEscolher: (uids: string[]) => void
}

/**
 * The row is controlled from outside: the tick and the chosen people arrive as props and leave
 * through aoLigar and aoEscolher, so it never disagrees with the draft.
 */
function LinhaDaRegua({ regua, ligada, responsaveis, equipe, aoLigar, aoEscolher }: PropsDaRegua) {
  // The picker needs both ligada and aberta. Turning the rule off hides it without resetting this
  // value, so turning the rule on again shows the picker as it was left.
  const [aberta, setAberta] = useState(false)
  // Used twice, in the sentence under the tick and as the picker's empty text, so both describe
  // the same fallback.
  const padrao = `todos do papel ${setorPeloId(regua.setor).papelPadrao}`
  // A chosen uid may no longer be in the team. It still gets an entry here, through seNaoVeio, so
  // the sentence does not fall back to the standard role while a choice is still stored.
  const nomes = responsaveis.map(
    uid => equipe.find(um => um.uid === uid)?.nome ?? seNaoVeio('usuarios', 'usuário removido'),
  )
  return (
    <li className="py-1.5">
      <div className="flex items-center justify-between gap-2">
        <LinhaDeMarcar
          className="min-w-0 flex-1"
          checked={ligada}
          aoMudar={aoLigar}
          detalhe={ligada ? `Cobra ${nomes.length ? emLista(nomes) : padrao}.` : 'Desligada: ninguém é cobrado.'}
        >
          {regua.rotulo}
        </LinhaDeMarcar>
        {ligada && (
          <Botao
            variante="fantasma"
            aria-expanded={aberta}
            aria-label={`${aberta ? 'Fechar' : 'Trocar'} a quem cobrar: ${regua.rotulo}`}
            className="shrink-0"
            onClick={() => setAberta(!aberta)}
          >
            {aberta ? 'Fechar' : 'Trocar'}
          </Botao>
        )}
      </div>
      {ligada && aberta && (
        <div className="mb-3 sm:pl-6.5">
          <EscolhaDePessoas
            pessoas={pessoasAEscolher(equipe, responsaveis, ({ papeis }) => papeisVeemARegua(regua, papeis))}
            escolhidas={responsaveis}
            aoMudar={aoEscolher}
            vazio={padrao}
          />
        </div>
      )}
    </li>
  )
}

/**
 * Derived from the hook's return type, so a change of signature in useAjustesDoGestor shows up
 * here at compile time.
 */
type Ajustes = Pick<ReturnType<typeof useAjustesDoGestor>, 'form' | 'mudarSetor' | 'mudarPriv'>

/**
 * Builds the change to hand to mudarPriv when the people of one rule are replaced. The rule's key
 * is first taken out, then put back only if someone was chosen. With { a: ['ana'], b: ['bia'] },
 * choosing [] for b gives { a: ['ana'] }, so "nobody chosen" is stored as a missing key and not as
 * an empty list. The current object is not mutated.
 */
const comResponsaveis = ({ responsaveis }: ConfigPrivadaDoGestor, reguaId: string, uids: string[]) => {
  const { [reguaId]: _, ...outros } = responsaveis
  return { responsaveis: uids.length ? { ...outros, [reguaId]: uids } : outros }
}

export function AbaSetores({ form, mudarSetor, mudarPriv, equipe }: Ajustes & { equipe: readonly Ator[] }) {
  // The sector shown is a screen view named 'setor', the same name that the "Ligar" link in
  // AbaVisao puts in its query.
  const [setor, escolherSetor] = useVistaDaTela('setor', SETORES)
  const { agente } = setorPeloId(setor)
  const { privada } = form
  // The list holds the rules turned off, not those turned on, so a rule counts as on unless its id
  // is here; turning it on removes the id. The days are positions in DIAS_DA_SEMANA_CURTOS, kept
  // in order: ticking 3 in [1, 5] gives [1, 3, 5].
  const { ligado, horario, dias, cargo, tom, regrasDesligadas } = form.setores[setor]
  // Admins are left out because they read the reports anyway. For the others, the sector must be
  // among those that setoresQuePodeLer grants them.
  const podeLer = (um: Ator) => um.role !== 'Admin' && setoresQuePodeLer(um).includes(setor)
  // The readers' picker is keyed by sector, so React mounts a new one on each switch and no inner
  // state passes from one sector to the next.
  return (
    <>
      <Segmentos rotulo="Setor" valor={setor} opcoes={SETORES} aoMudar={escolherSetor} />
      <SecaoDaPagina>
        <CabecalhoDoCartao apoio="Nos dias e na hora marcados, olha os registros, cobra quem resolve e escreve um relatório.">
          {agente}
        </CabecalhoDoCartao>
        <div className="flex flex-col gap-4">
          <LinhaDeMarcar checked={ligado} aoMudar={novo => mudarSetor(setor, { ligado: novo })}>
            Ligado
          </LinhaDeMarcar>
          <div className="grid gap-4 sm:grid-cols-[8rem_12rem_12rem]">
            <CampoForm label="A partir das">
              <CampoHora value={horario} aoMudar={novo => mudarSetor(setor, { horario: novo })} />
            </CampoForm>
            <CampoForm label="Escrever para">
              <Selecao<NivelDoCargo>
                opcoes={NIVEIS}
                value={cargo}
                aoEscolher={novo => mudarSetor(setor, { cargo: novo })}
              />
            </CampoForm>
            <CampoForm label="Tom">
              <Selecao<TomDoRelatorio>
                opcoes={TONS}
                value={tom}
                aoEscolher={novo => mudarSetor(setor, { tom: novo })}
              />
            </CampoForm>
          </div>
          <GrupoForm label="Dias" hint={!dias.length && 'Sem nenhum dia, só roda quando você pedir.'}>
            <div className="flex flex-wrap gap-x-5">
              {DIAS_DA_SEMANA_CURTOS.map((nome, dia) => (
                <LinhaDeMarcar
                  key={nome}
                  checked={dias.includes(dia)}
                  aoMudar={marcado =>
                    mudarSetor(setor, { dias: marcado ? [...dias, dia].sort() : dias.filter(outro => outro !== dia) })
                  }
                >
                  {nome}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
        </div>
      </SecaoDaPagina>
      <SecaoDaPagina>
        <CabecalhoDoCartao apoio="Além do Admin. Só aparece quem pode ver tudo o que o relatório diz.">
          Quem lê o relatório
        </CabecalhoDoCartao>
        <EscolhaDePessoas
          key={setor}
          pessoas={pessoasAEscolher(equipe, privada.leitores[setor], podeLer)}
          escolhidas={privada.leitores[setor]}
          aoMudar={uids => mudarPriv({ leitores: { ...privada.leitores, [setor]: uids } })}
          vazio="só o Admin"
        />
      </SecaoDaPagina>
      <SecaoDaPagina>
        <CabecalhoDoCartao apoio="O que não interessa à sua empresa pode ficar desligado.">
          O que acompanha
        </CabecalhoDoCartao>
        <ul className="divide-y divide-slate-100">
          {reguasDoSetor(setor).map(regua => (
            <LinhaDaRegua
              key={regua.id}
              regua={regua}
              ligada={!regrasDesligadas.includes(regua.id)}
              responsaveis={privada.responsaveis[regua.id] ?? []}
              equipe={equipe}
              aoLigar={ligada =>
                mudarSetor(setor, {
                  regrasDesligadas: ligada
                    ? regrasDesligadas.filter(id => id !== regua.id)
                    : [...regrasDesligadas, regua.id],
                })
              }
              aoEscolher={uids => mudarPriv(comResponsaveis(privada, regua.id, uids))}
            />
          ))}
        </ul>
      </SecaoDaPagina>
    </>
  )
}
