/*
 * Edits the lists of found objects and seized items in the closing report, one card per entry. The
 * component holds no state of its own: it draws what relatorio.f contains and sends each edit back
 * through mudar as a partial change with a rebuilt list. Photos live in a separate list and are
 * tied to their card by refId, so removing a card also has to remove its photos.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { ConteudoDoRelatorio, FotoDoRelatorio } from '../tiposDaNoite'
import { PerguntaSimOuNao } from './EtapaDoFechamento'
import { BotaoDeFotos, confirmarRemocao, FotosDaSecao } from './FotosDoRelatorio'
import type { GestosDoFechamento } from './useFotografar'

/**
 * Taken from the report's own array types, so a field added there is available to the edit helpers
 * here.
 */
type Achado = ConteudoDoRelatorio['achados'][number]
type Apreensao = ConteudoDoRelatorio['apreensoes'][number]

export function AchadosEApreensoes({ relatorio, fotografar, estaSubindo }: GestosDoFechamento) {
  const { f, fotos, mudar, removerFoto } = relatorio
  const { achados, apreensoes } = f
  // Replaces only the entry with this id and keeps the order. The list sent is the one from this
  // render, so fields that change together belong in a single mudanca.
  const mudarAchado = (id: string, mudanca: Partial<Achado>) =>
    mudar({ achados: achados.map(a => (a.id === id ? { ...a, ...mudanca } : a)) })
  // A blank entregueA is stored as null for an apreensão but as an empty string for an achado,
  // which is why the callers convert it differently.
  const mudarApreensao = (id: string, mudanca: Partial<Apreensao>) =>
    mudar({ apreensoes: apreensoes.map(a => (a.id === id ? { ...a, ...mudanca } : a)) })
  async function tirar(lista: 'achados' | 'apreensoes', { id, descricao }: Achado | Apreensao) {
    // Collected before the entry goes, because the refId on the photos is the only link back to
    // it.
    const dele = fotos.filter(foto => foto.refId === id)
    // A description of spaces with 2 photos gives '' || 2, so it asks first; with no photos it
    // gives 0 and the blank card goes at once. The other fields do not count.
    const temOQuePerder = descricao.trim() || dele.length
    if (temOQuePerder && !(await confirmarRemocao('Remover do relatório?', `${descricao.trim() || 'Sem descrição'}.`)))
      return
    // The computed key lets one function serve both lists, and mudar receives only the list that
    // changed. The answer in houveAchados is left as it was.
    mudar({ [lista]: f[lista].filter(item => item.id !== id) })
    // Each photo is removed by its own call and none is awaited, so the card does not wait for
    // them.
    for (const foto of dele) void removerFoto(foto)
  }
  // The same secao and refId go to the button, the upload check and the gallery. If they differed,
  // a photo could be taken on one card and be missing from it.
  const dasFotos = (secao: FotoDoRelatorio['secao'], refId: string, rotulo: string) => (
    <>
      <BotaoDeFotos
        secao={secao}
        refId={refId}
        rotulo={rotulo}
        subindo={estaSubindo(secao, refId)}
        aoEscolher={fotografar}
      />
      <FotosDaSecao fotos={fotos} secao={secao} refId={refId} aoRemover={foto => void removerFoto(foto)} />
    </>
  )
  // Cards are keyed by id but titled by position: removing "Objeto 1" renames the next card to
  // "Objeto 1" while React keeps that card's inputs. The cards are shown whatever the answer above
  // them, and adding an object also sets houveAchados to true, so the answer agrees with the new
  // entry.
  return (
    <>
      <PerguntaSimOuNao
        pergunta="Houve objeto encontrado e entregue à casa?"
        resposta={f.houveAchados}
        aoResponder={houveAchados => mudar({ houveAchados })}
      />
      {achados.map((achado, i) => (
        <CartaoDeLinha
          key={achado.id}
          titulo={`Objeto ${i + 1}`}
          acoes={
            <BotaoRemover aria-label={`Remover o objeto ${i + 1}`} onClick={() => void tirar('achados', achado)} />
          }
        >
          <CampoForm label="O que foi encontrado">
            <CampoTexto
              maxLength={300}
              placeholder="O que foi encontrado (ex.: iPhone 11 branco, bolsa preta com identidade de…)"
              value={achado.descricao}
              aoMudar={descricao => mudarAchado(achado.id, { descricao })}
            />
          </CampoForm>
          <div className="grid grid-cols-[1fr_6rem] gap-3">
            <CampoForm label="Entregue a">
              <CampoTexto
                maxLength={120}
                placeholder="Quem recebeu pela casa"
                value={achado.entregueA}
                aoMudar={entregueA => mudarAchado(achado.id, { entregueA })}
              />
            </CampoForm>
            <CampoForm label="Às">
              <CampoHora
                value={achado.entregueAs}
                aoMudar={hora => mudarAchado(achado.id, { entregueAs: hora || null })}
              />
            </CampoForm>
          </div>
          <CampoForm label="Dono">
            <CampoTexto
              maxLength={120}
              placeholder="Devolvido ao dono? nome (opcional)"
              value={achado.devolvidoA ?? ''}
              aoMudar={dono => mudarAchado(achado.id, { devolvidoA: dono || null })}
            />
          </CampoForm>
          <LinhaDeMarcar checked={achado.confirmado} aoMudar={confirmado => mudarAchado(achado.id, { confirmado })}>
            Confirmo a entrega à casa
          </LinhaDeMarcar>
          {dasFotos('achado', achado.id, 'Foto do objeto')}
        </CartaoDeLinha>
      ))}
      <BotaoAdicionar
        onClick={() =>
          mudar({
            houveAchados: true,
            achados: [
              ...achados,
              { id: novoId(), descricao: '', entregueA: '', entregueAs: null, devolvidoA: null, confirmado: false },
            ],
          })
        }
      >
        Acrescentar objeto
      </BotaoAdicionar>
      {apreensoes.map((apreensao, i) => (
        <CartaoDeLinha
          key={apreensao.id}
          titulo={`Apreensão ${i + 1}`}
          acoes={
            <BotaoRemover
              aria-label={`Remover a apreensão ${i + 1}`}
              onClick={() => void tirar('apreensoes', apreensao)}
            />
          }
        >
          <CampoForm label="O que foi apreendido">
            <CampoTexto
              maxLength={300}
              placeholder="O que foi apreendido (ex.: material entorpecente na revista, maçarico…)"
              value={apreensao.descricao}
              aoMudar={descricao => mudarApreensao(apreensao.id, { descricao })}
            />
          </CampoForm>
          <CampoForm label="Entregue a">
            <CampoTexto
              maxLength={120}
              placeholder="Entregue a (gerência / polícia)"
              value={apreensao.entregueA ?? ''}
              aoMudar={entregueA => mudarApreensao(apreensao.id, { entregueA: entregueA || null })}
            />
          </CampoForm>
          {dasFotos('apreensao', apreensao.id, 'Foto')}
        </CartaoDeLinha>
      ))}
      <BotaoAdicionar
        onClick={() => mudar({ apreensoes: [...apreensoes, { id: novoId(), descricao: '', entregueA: null }] })}
      >
        Acrescentar apreensão
      </BotaoAdicionar>
    </>
  )
}
